import { biometricSignoffDue } from '#app/session/signingGate.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { isHex } from '#lib/encoding/hex.ts'

import { onReceiptsChange } from './receiptStore.ts'
import { signPendingReceipts } from './signPendingReceipts.ts'

/** Signs decided receipts with the open account, now and after each change of the store. Returns its stop. */
export function keepReceiptsSigned(
  { id, evmAddress }: Pick<WalletAccount, 'id' | 'evmAddress'>,
  keyring: { signPersonalMessage: (accountId: string, message: string) => Promise<string> },
): () => void {
  if (!isHex(evmAddress, 20)) return () => undefined
  let isStopped = false
  // Background work never raises a passkey prompt: the receipt waits for a pass within the minutes after a check.
  const sign = async (text: string) =>
    isStopped || biometricSignoffDue() ? undefined : keyring.signPersonalMessage(id, text)
  const pass = () => void signPendingReceipts(sign, evmAddress).catch(console.error)
  const unsubscribe = onReceiptsChange(pass)
  pass()
  return () => {
    isStopped = true
    unsubscribe()
  }
}
