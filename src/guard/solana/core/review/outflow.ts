// What a site's transaction is held to: the amounts that leave, whatever comes back. Nothing makes a program pay back on chain
// what it paid back in a simulation.

import { jito, jupiterPerps, kamino, marginfi } from '#config/deployment/solanaYield.ts'
import { writableStaticKeys } from '#core/chains/solana/parseSolanaMessage.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { STAKE_PROGRAM_ID, WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { KNOWN_SOLANA_PROGRAMS } from '#guard/solana/core/classify/knownPrograms.ts'
import { SIMPLE_SOLANA_PROGRAMS } from '#guard/solana/core/classify/simplePrograms.ts'
import { NATIVE, assetOf } from '#guard/solana/core/guardOptions.ts'
import { Totals } from '#guard/solana/core/Totals.ts'

import type { TokenAccountState } from './accountLayouts.ts'
import type { SimulatedTransaction } from './assessSimulation.ts'
import type { Amounts, TokenChange } from './inspection.ts'
import { readTransfer } from './readTransfer.ts'
import type { ReviewedInstruction } from './reviewedInstruction.ts'

type HeldTokens = ReadonlyMap<string, TokenAccountState>

/** Programs that hold the wallet's money in their own accounts and pay it out on its signature. */
const KEEPERS: readonly string[] = [
  STAKE_PROGRAM_ID,
  kamino.program,
  kamino.farms,
  marginfi.program,
  jupiterPerps.program,
]

/** Programs that can be trusted to take no more in a block than in a simulation. */
const KNOWN: ReadonlySet<string> = new Set([
  ...SIMPLE_SOLANA_PROGRAMS.keys(),
  ...KNOWN_SOLANA_PROGRAMS.keys(),
  jito.program,
  ...KEEPERS,
])

/** What left in the simulation. */
export function leavingAmounts(
  owner: string,
  held: HeldTokens,
  instructions: readonly ReviewedInstruction[],
  solDelta: bigint,
  tokenChanges: readonly TokenChange[],
): Amounts {
  // A temporary account for wrapped SOL is there neither before nor after.
  const wrapped = associatedTokenAddress(owner, WSOL_MINT)
  const assets = new Map([
    [owner, NATIVE],
    [wrapped, NATIVE],
    ...Array.from(held, ([account, { mint }]) => [account, assetOf(mint)] as const),
  ])
  const sent = new Totals<string>()
  for (const instruction of instructions) {
    const { from = '', to = '', amount = 0n } = readTransfer(instruction) ?? {}
    const asset = assets.get(from)
    if (asset && !assets.has(to)) sent.add(asset, amount)
  }
  const changes = new Totals([[NATIVE, solDelta]])
  for (const { mint, before, after } of tokenChanges) changes.add(assetOf(mint), after - before)
  for (const [asset, change] of changes) if (-change > sent.of(asset)) sent.set(asset, -change)
  return sent
}

/** The accounts that are given to programs which the wallet doesn't know, together with its signature. */
function handedToStrangers({ owner, message, accountKeys }: SimulatedTransaction): string[] {
  return message.instructions.flatMap(({ programIdIndex, accountIndexes }) => {
    const accounts = accountIndexes.map((index) => accountKeys[index] ?? '')
    return accounts.includes(owner) && !KNOWN.has(accountKeys[programIdIndex] ?? '') ? accounts : []
  })
}

/**
 * What a program that the wallet doesn't know could take on chain. A wallet's signature counts for the whole transaction, so
 * such a program may move all that the transaction can write to.
 */
export function amountsWithinReach(transaction: SimulatedTransaction, held: HeldTokens): Amounts {
  const within = new Totals<string>()
  if (handedToStrangers(transaction).length === 0) return within
  const { owner, message, before } = transaction
  if (writableStaticKeys(message).includes(owner)) within.add(NATIVE, before.get(owner)?.lamports ?? 0n)
  for (const { mint, amount } of held.values()) within.add(assetOf(mint), amount)
  return within
}

/** Whether such a program could also have staked or lent money paid out, which nobody has counted. */
export const reachesKeptMoney = (transaction: SimulatedTransaction): boolean =>
  handedToStrangers(transaction).some((account) => KEEPERS.includes(account))
