import { type Earlier, earlierPayment } from '#chains/lookAtPayment.ts'
import { type NewPayment, type Payment, knownPayments } from '#chains/payments.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'

export type Repeatable = Pick<NewPayment, 'network' | 'payer' | 'to' | 'coin' | 'amount' | 'use' | 'gets'> &
  Partial<Pick<NewPayment, 'accountId'>>

/** The person's own equal payment whose end they haven't seen: this one would repeat it. */
export async function repeatedPayment(next: Repeatable): Promise<Earlier | undefined> {
  return earlierPayment(
    await knownPayments(),
    (one) =>
      one.amount === next.amount &&
      (isSameRoute(one, next) || (isSameWay(one, next) && one.coin.address === next.coin.address)),
  )
}

/** Earlier versions noted neither the payer's address nor the coin's, nor who was paid over a route. */
const isSameRoute = ({ network, accountId, coin, gets }: Payment, next: Repeatable): boolean =>
  coin.address === '' &&
  gets !== undefined &&
  accountId === next.accountId &&
  network === next.network &&
  coin.symbol === next.coin.symbol &&
  gets.network === next.gets?.network &&
  gets.symbol === next.gets.symbol

/** Network, payer, recipient, and what a swap is for. */
export const isSameWay = (one: Payment, next: Omit<Repeatable, 'coin' | 'amount'>): boolean =>
  one.network === next.network &&
  one.use === next.use &&
  one.gets?.network === next.gets?.network &&
  one.gets?.symbol === next.gets?.symbol &&
  normalizeRecipient(one.payer) === normalizeRecipient(next.payer) &&
  normalizeRecipient(one.to) === normalizeRecipient(next.to)
