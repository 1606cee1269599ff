import { type SwapRecord, addSwapRecord } from '#portfolio/activity/swapRecords.ts'

import { listReceipts } from './receiptStore.ts'
import { settleReceipt } from './settleReceipt.ts'

/** Enters a swap in the history, once for each hash. One that went through settles the agent's proposal for it. */
export async function recordSwap(record: SwapRecord): Promise<void> {
  const { fromChainId: chainId, hash, explorer, inSymbol, outSymbol, failed } = record
  if (!(await addSwapRecord(record)) || failed) return
  // While nobody knew its end it has settled its proposal already, and it never carries out two.
  const known = await listReceipts().catch(() => [])
  if (known.some(({ execution }) => execution?.hash === hash)) return
  await settleReceipt('swap', { chainId, hash, explorer, summary: `${inSymbol} → ${outSymbol}` }, record.ts)
}
