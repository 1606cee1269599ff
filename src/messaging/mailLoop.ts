// Looks for mail of the open account, and posts what a reload or a dead node left in its outbox.

import { isModalOpen } from '#app/session/modalHolds.ts'
import { onBackgroundTick } from '#app/session/platform/backgroundService.ts'
import { toast } from '#app/ui/toast.ts'
import { type StopPoll, poll } from '#lib/poll.ts'

import { findIdentities } from './identity/mailIdentity.ts'
import { freshMailSettings, mailSettings } from './identity/mailSettings.ts'
import type { Mailer } from './Mailer.ts'
import { scanMail } from './receiving/scanMail.ts'
import { resumeWaitingMail } from './sending/postWaitingMail.ts'
import { t } from './texts.ts'

const SLOW_MS = 30_000
const LEAST_FAST_SECONDS = 3
const IDENTITIES_EVERY_MS = 6 * 3_600_000

let running: StopPoll | undefined
let fastHolds = 0

/** Serves the account until the returned function is called; a pass that is under way then finishes. */
export function startMailLoop(mailer: Mailer): () => void {
  let followedAt = -Infinity
  const tick = async () => {
    if (isModalOpen()) return
    if (Date.now() - followedAt > IDENTITIES_EVERY_MS) {
      // Before the pass, which reads the mail of all that are known.
      const found = await followIdentities(mailer).then(
        () => true,
        () => false,
      )
      if (found) followedAt = Date.now()
    }
    await mailTick(mailer)
  }
  const loop = poll(tick, {
    everyMs: () =>
      fastHolds > 0 ? 1000 * Math.max(LEAST_FAST_SECONDS, mailSettings().pollSeconds) : SLOW_MS,
  })
  const leaveBackground = onBackgroundTick(tick)
  running = loop
  return () => {
    loop()
    leaveBackground()
    if (running === loop) running = undefined
  }
}

/** For a screen that shows mail: a pass now, and the short period until the returned function is called. */
export function holdMailLoopFast(): () => void {
  if (++fastHolds === 1) lookForMailNow()
  return () => {
    fastHolds--
  }
}

export function lookForMailNow(): void {
  running?.now()
}

/** A second device in use follows the first one's change of keys. Whoever has published none has nothing to follow. */
async function followIdentities(mailer: Mailer): Promise<void> {
  if (Object.keys((await freshMailSettings()).onboarded).length > 0) await findIdentities(mailer)
}

const afterPass = new Set<(mailer: Mailer) => void>()

/** For what else arrives through the mail contract. Called after each complete pass, until the returned function is. */
export function afterMailPass(listener: (mailer: Mailer) => void): () => void {
  afterPass.add(listener)
  return () => void afterPass.delete(listener)
}

/** Whoever calls it ignores a failure: the next tick tries again. */
async function mailTick(mailer: Mailer): Promise<void> {
  // Not awaited: a post that waits for its block must not hold up what arrives.
  void resumeWaitingMail(mailer)
  // Whoever looks at their messages sees it.
  await receiveMail(mailer, () => fastHolds === 0 && t('arrived'))
}

/** One pass. `news` says that something has come. */
export async function receiveMail(mailer: Mailer, news: () => string | false): Promise<void> {
  const { received, requests } = await scanMail(mailer)
  const told = received + requests > 0 && mailSettings().notify && news()
  if (told) toast(told)
  for (const listener of afterPass) listener(mailer)
}
