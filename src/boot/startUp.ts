import { followAddressBook } from '#app/contacts/useAddressBookStore.ts'
import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { finishErasing } from '#app/session/eraseDevice.ts'
import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { callPlugin, isAndroidApp, inNativeShell } from '#app/session/platform/nativeShell.ts'
import { onAccountRemoved, onWipe } from '#app/session/sessionHooks.ts'
import { keepInstallPrompt } from '#shell/install/installPrompt.ts'
import { followKeyboard } from '#app/ui/followKeyboard.ts'
import { setNativeHaptics } from '#app/ui/motion/haptic.ts'
import { preloadMotion } from '#app/ui/motion/loadMotion.ts'
import { installButtonRipples } from '#app/ui/ripple.ts'
import { watchClipboard } from '#app/ui/secureCopy.ts'
import { installSwipeToClose } from '#app/ui/swipeToClose.ts'
import { followAlgorandTypes } from '#chains/algorandType.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { attempt } from '#lib/attempt.ts'
import { kvStore } from '#lib/kvStore.ts'
import { readLocalFlag } from '#lib/localFlag.ts'

import { followPrivacy } from './followPrivacy.ts'
import { keepAppFresh } from './keepAppFresh.ts'

/**
 * Everything that lives beside the screens for as long as the page does. Nothing waits for another, and what fails
 * fails alone. Resolves when the wallet may be opened: what was fetched on the last visit has somebody who brings it
 * back.
 */
export async function startUp(build: string, isWallet: boolean): Promise<void> {
  if (location.search.includes('mesh='))
    void import('#mesh/importMeshLink.ts').then((file) => file.importMeshFromStartUrl())
  // Home is another page than the one that somebody had scrolled before the reload.
  if (isWallet) history.scrollRestoration = 'manual'
  preloadMotion()
  installButtonRipples()
  installSwipeToClose()
  followKeyboard()
  watchClipboard(isAndroidApp() ? (secret) => callPlugin('SecureClipboard', 'copy', secret) : undefined)
  if (inNativeShell())
    setNativeHaptics({
      notification: (options) => callPlugin('Haptics', 'notification', options),
      impact: (options) => callPlugin('Haptics', 'impact', options),
    })
  if (isAndroidApp()) {
    void import('./nativePasskeyBridge.ts').then((file) => file.installNativePasskeyBridge())
    void import('#app/session/platform/forgetOnPhone.ts').then((file) => file.forgetOnPhone())
  }
  if (extensionRuntime()) {
    void import('#app/session/platform/popupSession.ts').then((file) => file.watchExtensionPopupSession())
    void import('#extension/endSitesOnWipe.ts').then((file) => file.endSitesOnWipe())
  }
  keepInstallPrompt()
  keepAppFresh()
  followAddressBook()
  followAlgorandTypes()
  onAccountRemoved(async ({ id }) => {
    await (await import('#chains/evm/sentLedger.ts')).forgetAccount(id)
    await (await import('#chains/payments.ts')).forgetPaymentsOf(id)
  })
  onAccountRemoved(async ({ id }) => (await import('#social/lens/lensLinks.ts')).forgetLinksOf(id))
  onWipe(async () => {
    if (readLocalFlag(guardKeys.hasWcSessions))
      await (await import('#guard/walletConnect/walletConnect.ts')).endAllSessions()
  })
  onWipe(async () => {
    // Read before anything is loaded: the removal doesn't wait.
    const clientId = attempt(() => localStorage.getItem(ordersKeys.watchClientId))
    if (clientId) (await import('#orders/watches/pushAlerts.ts')).endAlerts(clientId)
  })
  followPrivacy()
  void useLocaleStore.getState().init()
  if (await finishErasing().catch(() => false)) {
    // Some of what was erased is in memory by now.
    location.reload()
    await new Promise(() => undefined)
  }
  // A page beside the wallet keeps nothing of what it fetched.
  if (!isWallet) return
  const keeping = import('./keepOutsideData.ts').then((file) => file.keepOutsideData(build))
  // A new visitor has nothing that could be brought back, and sees the ways in without waiting for this.
  if (await hasWallet()) await keeping
  else keeping.catch(() => undefined)
}

/** Also where the store doesn't say. */
const hasWallet = () => kvStore.get(appKeys.vault).then(Boolean, () => true)
