import type { PaidOut } from '#chains/payments.ts'

/** Another screen's payment from the vault. One that was planned or signed for the address is taken up, never made anew. */
export interface PqbtcSendRequest {
  to: string
  /** BTC, as plain decimal text. */
  amount: string
  /** What it pays for, and who gets that. */
  gets: PaidOut['gets']
  /** Once a node has the transaction. */
  onSent: (txid: string) => void
  /** It is signed and may be on its way. `onSent` can still follow. */
  onMaybeSent: () => void
}
