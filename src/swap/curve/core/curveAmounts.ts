import { lessBps } from '#lib/amounts/bps.ts'
import { asList, asRecord } from '#lib/asValue.ts'

/** The least that a trade may give: the quote less the slippage, rounded down. */
export const curveMinOut = (quoted: bigint, slippagePct: number): bigint => lessBps(quoted, slippagePct * 100)

interface Arrival {
  readonly arrived: bigint
  readonly quoted: bigint
  /** What can leave the account, with what has arrived. */
  readonly movable: bigint
}

/**
 * What a buy may spend after a conversion. The cap at 2 % above the quote keeps an unrelated payment that arrives in the
 * same minutes out of the trade.
 */
export function spendableArrival({ arrived, quoted, movable }: Arrival, keptBack: bigint): bigint {
  const cap = (quoted * 102n) / 100n
  const [least = 0n] = [arrived, cap, movable].toSorted((a, b) => (a < b ? -1 : 1))
  return least > keptBack ? least - keptBack : 0n
}

/** What a confirmed transaction (`getTransaction`) paid the owner, before its network fee. Null unless that is above 0. */
export function lamportsReceived(answer: unknown, owner: string): bigint | null {
  const { meta, transaction } = asRecord(answer)
  const { err, preBalances, postBalances, fee } = asRecord(meta)
  const at = asList(asRecord(asRecord(transaction)['message'])['accountKeys']).findIndex(
    (key) => key === owner || asRecord(key)['pubkey'] === owner,
  )
  const [before, after] = [lamportsOf(asList(preBalances)[at]), lamportsOf(asList(postBalances)[at])]
  if (err || before === null || after === null) return null
  const received = after - before + ((at === 0 && lamportsOf(fee)) || 0n)
  return received > 0n ? received : null
}

export const lamportsOf = (value: unknown): bigint | null =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 ? BigInt(value) : null
