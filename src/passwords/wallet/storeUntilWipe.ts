import { onWipe } from '#app/session/sessionHooks.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { VAULT_LOCK } from '#keyring/core/vaultRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'
import { LOCKED } from '#passwords/session/errors.ts'

import type { KovraWalletBridge } from './KovraWalletBridge.ts'

let wipes = 0
const countWipe = () => wipes++

/** Writes only while this wallet is on the device: Kovra still writes after a lock, and a wipe begins with one. */
export function storeUntilWipe(): KovraWalletBridge['kv'] {
  // Never removed, as those writes outlive the panel. The same function is registered only once.
  onWipe(countWipe)
  const wipesBefore = wipes
  // A wipe holds this lock too, so one in another tab that this tab hasn't heard of yet shows in the missing vault.
  const guarded = (write: () => Promise<unknown>) =>
    withLock(VAULT_LOCK, async () => {
      if (wipes !== wipesBefore || !(await kvStore.get(appKeys.vault))) throw new Error(LOCKED)
      return write()
    })
  return {
    get: kvStore.get,
    set: (key, value) => guarded(() => kvStore.set(key, value)),
    del: (key) => guarded(() => kvStore.del(key)),
  }
}
