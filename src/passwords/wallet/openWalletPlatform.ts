import { randomBytes } from '@noble/hashes/utils.js'

import { kovraAutofillBridge, onAutofillLock } from '#app/session/platform/kovraAutofill.ts'
import { sendPopupMessage, startPopupSession } from '#app/session/platform/popupSession.ts'
import { biometricSigningGate } from '#app/session/signingGate.ts'
import { noteActivity, useWalletStore } from '#app/session/useWalletStore.ts'
import { saveTextFile } from '#app/ui/saveTextFile.ts'
import { markClipboardWrite, secureCopy } from '#app/ui/secureCopy.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'

import { createWalletPlatform } from './createWalletPlatform.ts'
import type { KovraWalletBridge } from './KovraWalletBridge.ts'
import { storeUntilWipe } from './storeUntilWipe.ts'

type Asking = Pick<KovraWalletBridge, 'confirmSaved'>

export const openWalletPlatform = async (
  account: WalletAccount,
  { confirmSaved }: Asking,
): Promise<KovraPlatform> => ({
  ...(await createWalletPlatform(account, createWalletBridge(confirmSaved))),
  personOf: async (vaultId) => (await import('./whoToldOf.ts')).whoToldOf(mailerOf(account), vaultId),
})

function createWalletBridge(confirmSaved: Asking['confirmSaved']): KovraWalletBridge {
  return {
    kv: storeUntilWipe(),
    keyring,
    confirmPerson: biometricSigningGate,
    random: randomBytes,
    onWalletLock: (listener) =>
      useWalletStore.subscribe((now, before) => {
        if (before.status === 'unlocked' && now.status !== 'unlocked') listener()
      }),
    onPutAway: onAutofillLock,
    android: kovraAutofillBridge(),
    noteActivity,
    copy: async (text, clearAfterMs) => {
      if (clearAfterMs !== undefined) return secureCopy(text, clearAfterMs)
      await navigator.clipboard.writeText(text).then(markClipboardWrite)
      return false
    },
    openTab: (address) => void window.open(address, '_blank', 'noopener,noreferrer'),
    saveFile: saveTextFile,
    confirmSaved,
    onChanged: (what) => {
      if (what === 'deviceKey') void startPopupSession()
      else sendPopupMessage(what === 'removed' ? 'popup.session.forget' : 'popup.uiChanged')
    },
  }
}
