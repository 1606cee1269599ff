import { createSettingsStore } from '#app/settings/settings.ts'
import type { KeyringCalls, KeyringReply } from '#keyring/protocol.ts'
import { handleKeyringMessage } from '#keyring/worker/handleKeyringMessage.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { testAddresses } from '#keyring/worker/testing/testContext.ts'
import { kvStore } from '#lib/kvStore.ts'

import { createWalletStore } from '#app/session/createWalletStore.ts'
import { createSessionHooks } from '#app/session/sessionHooks.ts'
import { errorOf } from '#lib/errorReport.ts'

/** Tests run in threads of one process, which would hear each other. */
const CHANNEL = `zelvar-lifecycle-${Math.random()}`

/** What all tabs of one browser share, beside the database. */
export const testBrowser = () => ({ keptKey: 0 })

/** A tab's own memory: it survives a reload. */
export const testTabMemory = () => ({
  kept: undefined as { password: string; key: number } | undefined,
  /** The person confirmed a signature a moment ago. */
  isSignedOff: false,
})

/**
 * A tab with a real key ring in this very process, whose passwords are cheap to try. Reload it by making another one over
 * the same memory after `stop`.
 */
export function openTestTab(browser = testBrowser(), memory = testTabMemory()) {
  const keyring = inProcess(new Keyring(kvStore, { mMiB: 8, t: 1, p: 1 }, testAddresses))
  const hooks = createSessionHooks()
  const settings = createSettingsStore()
  const session = createWalletStore({
    keyring,
    settings,
    hooks,
    kept: {
      saveKeptUnlock: async (password) => {
        // Sealing and storing take their time, and a lock may come meanwhile.
        await new Promise((resolve) => setTimeout(resolve, 5))
        browser.keptKey ||= Math.random()
        memory.kept = { password, key: browser.keptKey }
      },
      readKeptUnlock: async () =>
        memory.kept && memory.kept.key === browser.keptKey
          ? { password: memory.kept.password, expiresAt: Date.now() + 60_000 }
          : null,
      keptUnlockExpiry: async () => null,
      extendKeptUnlock: async () => undefined,
      clearKeptUnlock: async () => {
        browser.keptKey = 0
        memory.kept = undefined
      },
    },
    clearSignoff: () => void (memory.isSignedOff = false),
    isWatching: () => false,
    channelName: CHANNEL,
  })
  return { ...session, wallet: session.useWalletStore.getState, keyring, hooks, settings }
}

export type TestTab = ReturnType<typeof openTestTab>

function inProcess(ring: Keyring): KeyringCalls {
  let id = 0
  return new Proxy({} as KeyringCalls, {
    get:
      (_, method) =>
      async (...args: unknown[]) => {
        const reply = await new Promise<KeyringReply>((resolve) => {
          void handleKeyringMessage(
            ring,
            structuredClone({ id: (id += 1), method: String(method), args }),
            resolve,
          )
        })
        if (!reply.ok) throw errorOf(reply)
        return structuredClone(reply.result)
      },
  })
}
