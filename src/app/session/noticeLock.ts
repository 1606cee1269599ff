import { onLock } from './sessionHooks.ts'

/** Does the work, and tells whether the wallet was locked meanwhile: then no screen shows how it ended. */
export async function noticeLock<Ended>(
  work: () => Promise<Ended>,
): Promise<{ ended: Ended; wasLocked: boolean }> {
  let wasLocked = false
  const stop = onLock(() => (wasLocked = true))
  try {
    return { ended: await work(), wasLocked }
  } finally {
    stop()
  }
}
