import type { AgentReceipt, ReceiptSigner } from './core/receipt.ts'
import { receiptSigningText } from './core/receiptHash.ts'
import { changeReceipts, listReceipts } from './receiptStore.ts'

/** Signs every decided receipt that has no signature, and gives their number. One that is refused waits for the next pass. */
export async function signPendingReceipts(
  sign: (text: string) => Promise<string | undefined>,
  address: string,
): Promise<number> {
  const signers = new Map<string, ReceiptSigner>()
  for (const receipt of (await listReceipts()).filter(needsSignature)) {
    const signature = await sign(receiptSigningText(receipt)).catch(() => undefined)
    if (signature) signers.set(receipt.id, { scheme: 'eip191', address, signature, signedAt: Date.now() })
  }
  if (signers.size === 0) return 0

  // The list may have changed while the key ring signed, and another pass may have been first.
  let count = 0
  await changeReceipts((receipts) => {
    const signed = receipts.map((receipt) => {
      const signer = signers.get(receipt.id)
      if (!signer || receipt.signer) return receipt
      count++
      return { ...receipt, signer }
    })
    return count > 0 ? signed : undefined
  })
  return count
}

function needsSignature({ signer, decision }: AgentReceipt): boolean {
  return !signer && decision.status !== 'proposed'
}
