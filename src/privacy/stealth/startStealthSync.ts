import { announceMailActivity } from '#messaging/mailActivity.ts'
import { afterMailPass } from '#messaging/mailLoop.ts'

import type { StealthAccount } from './StealthAccount.ts'
import { syncStealth } from './syncStealth.ts'

const STEALTH_SYNC_MS = 30_000

/** Looks for private payments on the mail loop's ticks, so that they are found before anybody opens their screen. */
export function startStealthSync(account: StealthAccount): () => void {
  let startedAt = 0
  return afterMailPass(() => {
    if (Date.now() - startedAt <= STEALTH_SYNC_MS) return
    startedAt = Date.now()
    syncStealth(account).then(
      (found) => found.length > 0 && announceMailActivity(),
      // The next tick tries again.
      () => undefined,
    )
  })
}
