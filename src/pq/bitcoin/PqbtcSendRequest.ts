import type { PaidOut } from '#chains/payments.ts'

/**
 * What another screen asks the vault to pay, on mainnet. It draws `PQBtcPanel` with this request in its own place, and is
 * told how it ended. A spend that was planned or signed for the same address earlier is taken up, never made anew.
 */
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
