import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import type { PqbtcSendRequest } from '#pq/bitcoin/PqbtcSendRequest.ts'

export type EarlierPayment =
  | { is: 'planned' }
  /** It may not have reached the network. */
  | { is: 'signed' }
  | { is: 'seen'; txid: string }

/** What an earlier visit has done for this request: the screen that asked may be gone, and a second payment would be lost. */
export function paymentFor(
  { to }: Pick<PqbtcSendRequest, 'to'>,
  { keys, history }: Pick<PqbtcVaultView, 'keys' | 'history'>,
): EarlierPayment | undefined {
  const isSame = ({ payment }: PqbtcKeyView) => payment?.to === to.trim()
  const paying = keys.filter((key) => isSame(key) && key.state !== 'funded' && key.state !== 'fresh')
  const seen = paying.find(({ spendTxid }) => history.some(({ txid }) => txid === spendTxid))
  if (seen?.spendTxid !== undefined) return { is: 'seen', txid: seen.spendTxid }
  if (paying.some(({ state }) => state !== 'planned')) return { is: 'signed' }
  return paying.length > 0 ? { is: 'planned' } : undefined
}
