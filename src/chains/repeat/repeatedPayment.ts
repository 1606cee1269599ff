import type { AccountSealer } from '#app/storage/sealedAccountStore.ts'
import { type Earlier, earlierPayment } from '#chains/lookAtPayment.ts'
import { knownPayments, type NewPayment, type Payment } from '#chains/payments.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { keyring } from '#keyring/client/keyring.ts'

import { unseenPayments } from './paidPrivately.ts'

export type Repeatable = Pick<NewPayment, 'network' | 'payer' | 'to' | 'coin' | 'amount' | 'use' | 'gets'> &
  Partial<Pick<NewPayment, 'accountId' | 'usd' | 'isFromVault' | 'request'>> & {
    /** When the request was made, in milliseconds. */
    readonly requestedAt?: number | undefined
  }

/**
 * The person's own equal payment whose end they haven't seen: this one would repeat it. For a request also one of long ago
 * that a restored wallet has learnt of.
 */
export async function repeatedPayment(
  next: Repeatable,
  sealer: AccountSealer = keyring,
  since = Infinity,
): Promise<Earlier | undefined> {
  const isEqual = (one: Payment) =>
    // A post-quantum vault tells of its own before it signs.
    !(one.isFromVault && next.isFromVault) &&
    isSameSum(one, next) &&
    isSameWay(one, next) &&
    isSameCoin(one, next)
  const news = await earlierPayment(await unseenPayments(next.payer, sealer, since), isEqual)
  if (news || !next.request) return news
  const paid = (await knownPayments()).filter(({ end }) => end?.is === 'done')
  // The person has answered for it already.
  if (paid.some(({ request }) => request === next.request)) return undefined
  // What was paid before it was for another one, as last month's rent.
  const earliest = (next.requestedAt ?? 0) - CLOCKS_DIFFER_MS
  const payment = paid.find((one) => one.isLearnt && one.at >= earliest && isEqual(one))
  return payment && { is: 'arrived', payment, hash: payment.hash }
}

const CLOCKS_DIFFER_MS = 600_000

/** The same dollars are another number of coins as soon as the price moves, to within the coin's last decimal place. */
const isSameSum = (one: Payment, next: Repeatable): boolean =>
  one.amount === next.amount ||
  (!!one.usd && !!next.usd && Math.abs(one.usd - next.usd) < Math.min(0.005, next.usd / 1000))

/** Lists of tokens differ in the capitals of an address, and a reload may ask another one. */
export const isSameCoin = (one: Pick<Payment, 'coin'>, next: Pick<Payment, 'coin'>): boolean =>
  normalizeRecipient(one.coin.address) === normalizeRecipient(next.coin.address)

/** Network, payer, recipient, and what a swap is for. */
export const isSameWay = (one: Payment, next: Omit<Repeatable, 'coin' | 'amount'>): boolean =>
  one.network === next.network &&
  one.use === next.use &&
  one.gets?.network === next.gets?.network &&
  one.gets?.symbol === next.gets?.symbol &&
  normalizeRecipient(one.payer) === normalizeRecipient(next.payer) &&
  normalizeRecipient(one.to) === normalizeRecipient(next.to)
