import { onNoWallet } from '#app/session/onNoWallet.ts'
import { onLock } from '#app/session/sessionHooks.ts'

import { stopBackgroundService } from './backgroundService.ts'
import { clearWidgetSnapshot } from './homeWidget.ts'
import { dropAutofillIndex } from './kovraAutofill.ts'
import { wipeNativeZcash } from './nativeZcash.ts'

/** What the Android app keeps outside the page is forgotten with the wallet. Called once at start-up there. */
export function forgetOnPhone(): void {
  onLock(clearWidgetSnapshot)
  onNoWallet(() => {
    void wipeNativeZcash()
    void dropAutofillIndex()
    // It would keep the next wallet open though nobody touches it.
    stopBackgroundService().catch(() => undefined)
  })
}
