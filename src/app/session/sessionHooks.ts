// What other rooms bring back, clear or forget with the wallet. They hang it in here, so that the session needs to know
// none of them.

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withTimeout } from '#lib/withTimeout.ts'

type Work<Told extends unknown[]> = (...told: Told) => unknown

function createHook<Told extends unknown[] = []>() {
  const works = new Set<Work<Told>>()
  return {
    /** Returns the function that takes the work away again. */
    add: (work: Work<Told>): (() => void) => {
      works.add(work)
      return () => void works.delete(work)
    },
    /** Starts all of it at once and waits `timeoutMs` at most. A failure stops neither the others nor the session. */
    run: async (timeoutMs: number, ...told: Told): Promise<void> => {
      const running = [...works].map(async (work) => work(...told))
      await withTimeout(Promise.allSettled(running), timeoutMs)
    },
  }
}

export type SessionHooks = ReturnType<typeof createSessionHooks>

export function createSessionHooks() {
  return {
    unlock: createHook(),
    lock: createHook(),
    wipe: createHook(),
    privacy: createHook(),
    accountRemoved: createHook<[account: WalletAccount]>(),
  }
}

export const sessionHooks = createSessionHooks()

/** The keys are open and no screen shows it yet: the time to bring back what the wallet had. */
export const onUnlock = sessionHooks.unlock.add

/** The wallet closes, for whatever reason. No screen shows it any more; the keys are still open for a moment. */
export const onLock = sessionHooks.lock.add

/** The wallet is removed from this device, here or in another tab. What the app's own stores hold is deleted anyway. */
export const onWipe = sessionHooks.wipe.add

/** Privacy mode was turned on, here or in another tab. */
export const onPrivacy = sessionHooks.privacy.add

/** Gets the account that is gone. */
export const onAccountRemoved = sessionHooks.accountRemoved.add
