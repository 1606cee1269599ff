import { type SwapRecord, addSwapRecord } from '#portfolio/activity/swapRecords.ts'

/** Enters a swap in the history, once for each hash. One that went through settles the agent's proposal for it. */
export async function recordSwap(record: SwapRecord): Promise<void> {
  const { fromChainId: chainId, hash, explorer, inSymbol, outSymbol, failed } = record
  if (!(await addSwapRecord(record)) || failed) return
  // Lazily: the pending strip of every home screen imports this file.
  await import('./settleReceipt.ts').then(
    ({ settleReceipt }) =>
      settleReceipt('swap', { chainId, hash, explorer, summary: `${inSymbol} → ${outSymbol}` }, record.ts),
    console.error,
  )
}
