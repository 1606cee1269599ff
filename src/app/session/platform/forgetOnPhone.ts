import { onLock } from '#app/session/sessionHooks.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletState } from '#app/session/WalletState.ts'

import { clearWidgetSnapshot } from './homeWidget.ts'
import { dropAutofillIndex } from './kovraAutofill.ts'
import { wipeNativeZcash } from './nativeZcash.ts'

/** What the Android app keeps outside the page is forgotten with the wallet. Called once at start-up there. */
export function forgetOnPhone(): void {
  onLock(clearWidgetSnapshot)
  const hasNoWallet = ({ booted, status }: WalletState) => booted && status === 'uninitialized'
  const forget = () => {
    void wipeNativeZcash()
    void dropAutofillIndex()
  }
  useWalletStore.subscribe((now, before) => {
    if (hasNoWallet(now) && !hasNoWallet(before)) forget()
  })
  if (hasNoWallet(useWalletStore.getState())) forget()
}
