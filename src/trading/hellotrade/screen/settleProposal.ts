import { holdDeclines, settleReceipt } from '#receipts/settleReceipt.ts'
import { mayHaveLanded } from '#trading/perps/unanswered.ts'

/** An order that was placed, or may have been, approves the agent's proposal: closing the panel would decline it. */
export function settleProposal<Reply extends { orderId: number | null; orderStatus: string }>(
  placing: Promise<Reply>,
  summary: string,
): Promise<Reply> {
  const begunAtMs = Date.now()
  const settle = (orderId: number | null, ending: string) =>
    settleReceipt(
      'perps',
      { chainId: 'hellotrade', hash: String(orderId ?? 'unknown'), summary: `${summary} (${ending})` },
      begunAtMs,
    )
  void holdDeclines(
    placing.then(
      ({ orderId, orderStatus }) => settle(orderId, orderStatus.toLowerCase()),
      (error: unknown) => (mayHaveLanded(error) ? settle(null, 'unconfirmed') : null),
    ),
  )
  return placing
}
