import { Declined } from '#app/ui/flow/flow.ts'
import { earlierPayment } from '#chains/solana/openSolanaPayments.ts'

import { transferT as t } from './texts.ts'
import type { Payment, TransferNote } from './transferAdapter.ts'

export const routeOf = ({ chain, account, to }: Payment) => `${chain.id} ${account.solanaAddress} ${to}`

/** Declines while an earlier transfer to this address can still land, and warns of one whose end nobody has seen. */
export async function checkOpenTransfers(payment: Payment): Promise<TransferNote[] | Declined> {
  const earlier = await earlierPayment(payment.chain, routeOf(payment))
  if (!earlier) return []
  if (earlier === 'open') return new Declined(t('plan.earlierOpen'))
  const message = t(earlier === 'arrived' ? 'note.earlierArrived' : 'note.earlierUnknown')
  return [{ level: 'warn', code: 'earlier-payment', message }]
}
