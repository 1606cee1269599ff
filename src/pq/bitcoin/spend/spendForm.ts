import { addressToScript } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import { feeForVsize, MAX_FEE_RATE, MIN_FEE_RATE } from '#core/pq/bitcoin/transaction/feeForVsize.ts'
import { levelSpendVsize } from '#core/pq/bitcoin/transaction/levelSpendVsize.ts'
import { ANCHOR_VALUE, dustThreshold } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import type { PqbtcLevel, PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { attempt } from '#lib/attempt.ts'

/** As a vault address has it, where change goes. No address in use has a larger one, so it stands in for what isn't typed yet. */
const VAULT_OUTPUT = Uint8Array.of(0, 32, ...new Uint8Array(32))

export interface SpendForm {
  network: PqbtcNetwork
  /** The level of the coin. */
  level: PqbtcLevel
  coinSats: bigint
  to: string
  /** Satoshis. Nothing while the text is no amount. */
  amount: bigint | 'max' | undefined
  /** In sat/vB. */
  feeRate: number
}

export type SpendProblem =
  | 'address'
  | 'amount'
  | 'feeRate'
  | 'coinTooSmall'
  | 'dustAmount'
  | 'tooMuch'
  | 'dustChange'

export const isBtcAddressFor = (text: string, network: PqbtcNetwork): boolean =>
  scriptOf(text, network) !== undefined

/** The first thing that keeps the key ring from planning this spend. */
export function spendFormProblem(form: SpendForm): SpendProblem | undefined {
  const script = scriptOf(form.to, form.network)
  if (!script) return 'address'
  if (form.amount === undefined) return 'amount'
  if (!(form.feeRate >= MIN_FEE_RATE && form.feeRate <= MAX_FEE_RATE)) return 'feeRate'
  if (form.amount === 'max') return maxSendable(form) < dustThreshold(script) ? 'coinTooSmall' : undefined
  if (form.amount < dustThreshold(script)) return 'dustAmount'
  const change = form.coinSats - form.amount - spendCost(form).fee - ANCHOR_VALUE
  if (change < 0n) return 'tooMuch'
  return change < dustThreshold(VAULT_OUTPUT) ? 'dustChange' : undefined
}

/** The coin without what its spend costs. */
export function maxSendable(form: Omit<SpendForm, 'amount'>): bigint {
  if (!Number.isFinite(form.feeRate)) return 0n
  const left = form.coinSats - spendCost({ ...form, amount: 'max' }).fee - ANCHOR_VALUE
  return left > 0n ? left : 0n
}

/** Where too little is left for change, the rest goes to the fee. Nothing if that is less than `feeRate` asks for. */
export function asWholeCoin(form: SpendForm): SpendForm | undefined {
  if (typeof form.amount !== 'bigint') return undefined
  const whole = { ...form, amount: 'max' } as const
  const { vsize, fee: asked } = spendCost(whole)
  const fee = form.coinSats - form.amount - ANCHOR_VALUE
  // The key ring rounds the fee up, so half a satoshi less gives exactly this one.
  return fee < asked ? undefined : { ...whole, feeRate: Math.max(MIN_FEE_RATE, (Number(fee) - 0.5) / vsize) }
}

/** What the key ring will find for the same spend. */
export function spendCost({ network, level, to, amount, feeRate }: Omit<SpendForm, 'coinSats'>): {
  vsize: number
  fee: bigint
} {
  const vsize = levelSpendVsize(level, scriptOf(to, network) ?? VAULT_OUTPUT, amount !== 'max')
  return { vsize, fee: feeForVsize(feeRate, vsize) }
}

function scriptOf(text: string, network: PqbtcNetwork): Uint8Array | undefined {
  return attempt(() => addressToScript(text.trim(), network))
}
