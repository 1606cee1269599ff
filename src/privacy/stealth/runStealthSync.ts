import { announceMailActivity } from '#messaging/mailActivity.ts'
import { afterMailPass } from '#messaging/mailLoop.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { syncStealth } from './syncStealth.ts'

const STEALTH_SYNC_MS = 30_000

/** Looks for private payments on the mail loop's ticks, so that they are found before anybody opens their screen. */
export function runStealthSync({ account }: { account: { id: string } }): () => void {
  let startedAt = 0
  return afterMailPass(() => {
    if (Date.now() - startedAt <= STEALTH_SYNC_MS) return
    startedAt = Date.now()
    syncStealth(mailerOf(account)).then(
      (found) => found.length > 0 && announceMailActivity(),
      // The next tick tries again.
      () => undefined,
    )
  })
}
