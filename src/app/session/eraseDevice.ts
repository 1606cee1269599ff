import { appKeys } from '#config/storageKeys/app.ts'
import { VAULT_LOCK, type VaultBlob } from '#keyring/core/vaultRecord.ts'
import { deleteKvDatabase, deleteOtherDatabases, kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

const VAULT = appKeys.vault

interface Tell {
  vaultIsGone: () => void
  /** Keeps other tabs from writing old settings back while `erase` runs. */
  forgetSettings: (erase: () => Promise<unknown>) => Promise<void>
}

/** Puts `vault` in the place of everything that the app keeps on this device. Rejects when all of it is still there. */
export async function replaceOnDevice(vault: VaultBlob, tell: Tell): Promise<void> {
  await withLock(VAULT_LOCK, async () => {
    await tell.forgetSettings(() => kvStore.replaceAll(VAULT, vault))
    tell.vaultIsGone()
    await deleteOtherDatabases()
  })
  eraseAllFlags()
}

/**
 * Deletes everything that the app keeps on this device, the vault first, and goes on where something fails. Answers with
 * the worst of what stayed.
 */
export async function eraseDevice(tell: Tell): Promise<'vault' | 'records' | undefined> {
  // Under the lock of the vault, so that a wallet which another tab makes now is stored after all of this.
  const { vault, records } = await withLock(VAULT_LOCK, async () => {
    const vaultFirst = await works(() => kvStore.del(VAULT))
    if (vaultFirst) tell.vaultIsGone()
    let records = await works(() => tell.forgetSettings(kvStore.clear))
    await deleteKvDatabase()
    // A deletion doesn't say how it ended. What can be cleared afterwards is gone.
    records ||= await works(kvStore.clear)
    if (records && !vaultFirst) tell.vaultIsGone()
    const others = await deleteOtherDatabases()
    return { vault: vaultFirst || records, records: records && others }
  })
  const flags = eraseAllFlags()
  if (!vault) return 'vault'
  return records && flags ? undefined : 'records'
}

async function works(work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work()
    return true
  } catch {
    return false
  }
}

const eraseAllFlags = (): boolean => [() => localStorage, () => sessionStorage].map(eraseFlags).every(Boolean)

/** Keys of others on this origin stay. */
function eraseFlags(open: () => Storage): boolean {
  let flags: Storage
  try {
    flags = open()
  } catch {
    // A browser that doesn't give it has kept nothing there.
    return true
  }
  try {
    for (const key of Object.keys(flags)) if (key.startsWith('zelvar')) flags.removeItem(key)
    return true
  } catch {
    return false
  }
}
