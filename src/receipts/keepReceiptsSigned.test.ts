/*
 * Checks that background signing keeps quiet while a biometric check is due and catches up after
 * one. Two receipts are declined, the first before the sign-off and the second after it, and both
 * must end with a signature that verifies. The fake IndexedDB is imported first, so that it is in
 * place before the modules below load.
 */
import 'fake-indexeddb/auto'
import { privateKeyToAccount } from 'viem/accounts'
import { expect, test, vi } from 'vitest'

import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

import { verifyReceiptSignature } from '#receipts/verify/verifyReceiptSignature.ts'
import { keepReceiptsSigned } from './keepReceiptsSigned.ts'
import { proposeReceipt } from './proposeReceipt.ts'
import { listReceipts } from './receiptStore.ts'
import { declineReceipt } from './settleReceipt.ts'

test('with the signing confirmation on, receipts wait for a check and ask for none', async () => {
  useSettingsStore.setState({ loaded: true, biometricSign: true })
  const owner = privateKeyToAccount(`0x${'22'.repeat(32)}`)
  const signPersonalMessage = vi.fn<(id: string, message: string) => Promise<string>>((_, message) =>
    owner.signMessage({ message }),
  )
  const stop = keepReceiptsSigned({ id: 'hd:1:0', evmAddress: owner.address }, { signPersonalMessage })
  const meta = { provider: 'local', model: 'm', permissions: useSettingsStore.getState().agent } as const

  await declineReceipt(await proposeReceipt({ tool: 'swap', args: {} }, meta))
  const second = await proposeReceipt({ tool: 'send', args: {} }, meta)
  expect(signPersonalMessage).not.toHaveBeenCalled()

  // The sign-off itself isn't a store change. Declining `second` is, and the pass it starts has to
  // pick up the first receipt too.
  markBiometricSignoff()
  await declineReceipt(second)
  await expect
    .poll(async () => (await listReceipts()).map((receipt) => verifyReceiptSignature(receipt).ok))
    .toEqual([true, true])
  stop()
})
