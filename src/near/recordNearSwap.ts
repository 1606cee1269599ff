import { nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import { recordSwap } from '#receipts/recordSwap.ts'

/** Never throws: the swap has happened either way. */
export async function recordNearSwap(hash: string, inSymbol: string, outSymbol: string): Promise<void> {
  const explorer = nearExplorerTx(hash)
  const swap = { ts: Date.now(), fromChainId: 'near', inSymbol, outSymbol, hash, explorer, failed: false }
  await recordSwap(swap).catch(console.error)
}
