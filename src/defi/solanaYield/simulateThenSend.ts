import { activeChain } from '#chains/activeChain.ts'
import { assertNoEarlierPayment } from '#chains/solana/assertNoEarlierPayment.ts'
import { keepWhileOpen } from '#chains/solana/openSolanaPayments.ts'
import { sendSolana, type SolanaAccountPayer } from '#chains/solana/sendSolana.ts'
import { simulateSolanaMessage, type SolanaSimulation } from '#chains/solana/simulateSolanaMessage.ts'
import { latestSolanaBlockhash } from '#chains/solana/solanaTransfer.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { withLockIfFree } from '#lib/withLock.ts'

import { computeUnitLimit } from './core/instructions.ts'
import { readLamports } from './reads.ts'
import { yieldErrorT as t } from './texts.ts'

export interface YieldTransaction {
  readonly instructions: readonly SolanaInstruction[]
  /** What the action itself takes out of the wallet: SOL that is put in, and the rent of new accounts. */
  readonly lamports: bigint
  readonly computeUnits: number
}

type Prepare = (wallet: string) => Promise<YieldTransaction>

/** 0.01 SOL, for the fee and a token account. */
const TX_COST_ALLOWANCE = 10_000_000n
/** With one signature, the 1,232 bytes of a packet. */
const MOST_MESSAGE_BYTES = 1167

/** Signs only what a simulation has passed, and nothing while an earlier action can still land. Never throws. */
export function simulateThenSend(
  payer: SolanaAccountPayer,
  prepare: Prepare,
  onProgress: OnProgress,
): Promise<Outcome> {
  const route = `yield ${payer.account.solanaAddress}`
  // Another tab's action is written down only at its broadcast.
  return withLockIfFree(
    `zelvar-${route}`,
    () => sendAlone(route, payer, prepare, onProgress),
    () => unsent(new UserError(t('earlier.open'))),
  )
}

async function sendAlone(
  route: string,
  payer: SolanaAccountPayer,
  prepare: Prepare,
  onProgress: OnProgress,
): Promise<Outcome> {
  const chain = activeChain('solana')
  const wallet = payer.account.solanaAddress
  let transaction: YieldTransaction
  try {
    await assertNoEarlier(chain, route)
    transaction = await prepare(wallet)
  } catch (error) {
    return unsent(error)
  }
  const { instructions, lamports, computeUnits } = transaction
  const build = async () => {
    const latest = await latestSolanaBlockhash(chain)
    const messageBytes = compileSolanaMessage(wallet, latest.blockhash, [
      computeUnitLimit(computeUnits),
      ...instructions,
    ])
    if (messageBytes.length > MOST_MESSAGE_BYTES) throw new UserError(t('tooLarge'))
    return { ...latest, messageBytes }
  }
  const check = (message: Uint8Array) => assertOutflow(chain, message, wallet, lamports + TX_COST_ALLOWANCE)
  return keepWhileOpen(route, onProgress, (told) =>
    sendSolana({ ...payer, chain, build, check, onProgress: told }),
  )
}

export const assertNoEarlier = (chain: ChainDescriptor, route: string): Promise<void> =>
  assertNoEarlierPayment(chain, route, (earlier) => t(`earlier.${earlier}`))

async function assertOutflow(
  chain: ChainDescriptor,
  message: Uint8Array,
  wallet: string,
  allowance: bigint,
): Promise<void> {
  // Both at the node's default commitment: balances of different blocks can't be compared.
  const [tried, before] = await Promise.all([
    simulateSolanaMessage(chain, message, wallet),
    readLamports(wallet, {}),
  ])
  if (tried.err) throw new UserError(t('simulationFailed', { reason: simulationErrorSummary(tried) }))
  if (tried.postLamports === undefined) throw new UserError(t('noBalance'))
  const outflow = before - BigInt(tried.postLamports)
  if (outflow > allowance) throw new UserError(t('outflow', { amount: (Number(outflow) / 1e9).toFixed(4) }))
}

function simulationErrorSummary({ err, logs }: SolanaSimulation): string {
  const line = logs.findLast((one) => /Error Message:|Error:|insufficient|failed:/.test(one)) ?? ''
  const reason = /Error Message: (.*)/.exec(line)?.[1] ?? line.replace(/^Program (?:log: )?/, '')
  return [reason.slice(0, 140), JSON.stringify(err).slice(0, 80)].filter(Boolean).join(' · ')
}

export function assertAmount(amount: bigint): void {
  if (amount <= 0n) throw new UserError(t('enterAmount'))
}
