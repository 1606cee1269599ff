import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import { activeChain } from '#chains/activeChain.ts'
import { assertOnce, unlistedCall } from '#chains/once.ts'
import { givenBack, keepPayment, type PaidOut } from '#chains/payments.ts'
import { sendSolana, type SolanaAccountPayer } from '#chains/solana/sendSolana.ts'
import { simulateSolanaMessage, type SolanaSimulation } from '#chains/solana/simulateSolanaMessage.ts'
import { latestSolanaBlockhash } from '#chains/solana/solanaTransfer.ts'
import { sendingT } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { withLockIfFree } from '#lib/withLock.ts'

import { computeUnitLimit } from './core/instructions.ts'
import { readLamports } from './reads.ts'
import { yieldErrorT as t } from './texts.ts'

export interface YieldTransaction {
  readonly instructions: readonly SolanaInstruction[]
  /** The same in another form, for when a simulation refuses the first. */
  readonly otherwise?: readonly SolanaInstruction[]
  /** What the action itself takes out of the wallet: SOL that is put in, and the rent of new accounts. */
  readonly lamports: bigint
  readonly computeUnits: number
  /** What leaves or comes back, as the list of payments says it. */
  readonly paid?: PaidOut
}

type Prepare = (wallet: string) => Promise<YieldTransaction>

/** 0.01 SOL, for the fee and a token account. */
const TX_COST_ALLOWANCE = 10_000_000n
/** 0.003 SOL: the fee, and the rent of a token account. */
const FEE_LAMPORTS = 3_000_000n
/** With one signature, the 1,232 bytes of a packet. */
const MOST_MESSAGE_BYTES = 1167

/** Signs only what a simulation has passed, and nothing while an earlier action can still land. Never throws. */
export function simulateThenSend(
  payer: SolanaAccountPayer,
  prepare: Prepare,
  onProgress: OnProgress,
): Promise<Outcome> {
  // Another tab's action is written down only at its broadcast.
  return withLockIfFree(
    `zelvar-yield ${payer.account.solanaAddress}`,
    () => sendAlone(payer, prepare, onProgress),
    () => unsent(new UserError(sendingT('onceOpen'))),
  )
}

async function sendAlone(
  payer: SolanaAccountPayer,
  prepare: Prepare,
  onProgress: OnProgress,
): Promise<Outcome> {
  const chain = activeChain('solana')
  const wallet = payer.account.solanaAddress
  let transaction: YieldTransaction
  try {
    await assertOnce(chain, wallet, 'defi')
    transaction = await prepare(wallet)
  } catch (error) {
    return unsent(error)
  }
  const { instructions, otherwise, lamports, computeUnits, paid } = transaction
  const build = async () => {
    const latest = await latestSolanaBlockhash(chain)
    const compile = (chosen: readonly SolanaInstruction[]) => {
      const all = [computeUnitLimit(computeUnits), ...chosen]
      const messageBytes = compileSolanaMessage(wallet, latest.blockhash, all)
      if (messageBytes.length > MOST_MESSAGE_BYTES) throw new UserError(t('tooLarge'))
      return messageBytes
    }
    const first = compile(instructions)
    const isRefused = otherwise && (await simulateSolanaMessage(chain, first, wallet)).err !== undefined
    return { ...latest, messageBytes: isRefused ? compile(otherwise) : first }
  }
  const check = (message: Uint8Array) => assertOutflow(chain, message, wallet, lamports)
  const payment = { network: chain.id, accountId: payer.account.id, payer: wallet, once: 'defi' }
  return keepPayment(paid ? { ...payment, ...paid } : unlistedCall(payment), onProgress, (told) =>
    sendSolana({ ...payer, chain, build, check, onProgress: told }),
  )
}

async function assertOutflow(
  chain: ChainDescriptor,
  message: Uint8Array,
  wallet: string,
  lamports: bigint,
): Promise<void> {
  // Both at the node's default commitment: balances of different blocks can't be compared.
  const [tried, before] = await Promise.all([
    simulateSolanaMessage(chain, message, wallet),
    readLamports(wallet, {}),
  ])
  const text = (amount: bigint) => (Number(amount) / 1e9).toFixed(4)
  if (tried.err && before < lamports + FEE_LAMPORTS)
    throw new NoFeeCoin(t('notEnough', { amount: text(lamports + FEE_LAMPORTS) }), {
      network: 'solana',
      missing: lamports + FEE_LAMPORTS - before,
    })
  if (tried.err) throw new UserError(t('simulationFailed', { reason: simulationErrorSummary(tried) }))
  if (tried.postLamports === undefined) throw new UserError(t('noBalance'))
  const outflow = before - BigInt(tried.postLamports)
  if (outflow > lamports + TX_COST_ALLOWANCE) throw new UserError(t('outflow', { amount: text(outflow) }))
}

function simulationErrorSummary({ err, logs }: SolanaSimulation): string {
  const line = logs.findLast((one) => /Error Message:|Error:|insufficient|failed:/.test(one)) ?? ''
  const reason = /Error Message: (.*)/.exec(line)?.[1] ?? line.replace(/^Program (?:log: )?/, '')
  return [reason.slice(0, 140), JSON.stringify(err).slice(0, 80)].filter(Boolean).join(' · ')
}

/** What a deposit puts in. */
interface Listed {
  readonly mint: string
  readonly symbol: string
  readonly decimals: number
}

const coinOf = ({ mint, symbol, decimals }: Listed) => ({
  address: mint === WSOL_MINT ? 'native' : mint,
  symbol,
  decimals,
})

export const withdrawalOf = (from: string, listed: Listed): PaidOut => givenBack(from, coinOf(listed))

export const depositOf = (to: string, listed: Listed, amount: bigint): PaidOut => ({
  to,
  coin: coinOf(listed),
  amount: displayNumber(amount, listed.decimals),
  use: 'deposit',
})

export function assertAmount(amount: bigint): void {
  if (amount <= 0n) throw new UserError(t('enterAmount'))
}
