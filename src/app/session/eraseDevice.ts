import { appKeys } from '#config/storageKeys/app.ts'
import { securityKeys } from '#config/storageKeys/security.ts'
import { VAULT_LOCK, type VaultBlob } from '#keyring/core/vaultRecord.ts'
import { attempt } from '#lib/attempt.ts'
import { deleteKvDatabase, deleteOtherDatabases, kvStore, refuseLateRecords } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'
import { withTimeout } from '#lib/withTimeout.ts'

const VAULT = appKeys.vault
/**
 * Names the last removal in both stores. Browsers write what happened to local storage some seconds later: when they end
 * before, all of it is back at the next start, without this name.
 */
const ERASED = appKeys.erased
const NOTE_MS = 3000

const { settings, settingsKey, locale } = appKeys
/** In every tab, as soon as it hears of a removal. The first screens write these records before there is a wallet. */
export const endRecords = (): void =>
  refuseLateRecords(VAULT, [VAULT, ERASED, settings, settingsKey, locale, ...Object.values(securityKeys)])

interface Tell {
  vaultIsGone: () => void
  /** Keeps other tabs from writing old settings back while `erase` runs. */
  forgetSettings: (erase: () => Promise<unknown>) => Promise<void>
}

/** Puts `vault` in the place of everything that the app keeps on this device. Rejects when all of it is still there. */
export async function replaceOnDevice(vault: VaultBlob, tell: Tell): Promise<void> {
  const name = newName()
  await withLock(VAULT_LOCK, async () => {
    await tell.forgetSettings(() => kvStore.replaceAll({ [VAULT]: vault, [ERASED]: name }))
    tell.vaultIsGone()
    await deleteOtherDatabases()
    eraseAllFlags(name)
  })
}

/**
 * Deletes everything that the app keeps on this device, the vault first, and goes on where something fails. Answers
 * with the worst of what stayed.
 */
export async function eraseDevice(tell: Tell): Promise<'vault' | 'records' | undefined> {
  endRecords()
  const name = newName()
  const clear = () => kvStore.replaceAll({ [ERASED]: name })
  // Under the lock of the vault, so that a wallet which another tab makes now is stored after all of this.
  const { vault, records } = await withLock(VAULT_LOCK, async () => {
    const vaultFirst = (await works(clear)) || (await works(() => kvStore.del(VAULT)))
    if (vaultFirst) tell.vaultIsGone()
    let records = await works(() => tell.forgetSettings(clear))
    const others = await deleteOtherDatabases()
    const flags = eraseAllFlags(name)
    await deleteKvDatabase()
    // A deletion doesn't say how it ended. What can be cleared afterwards is gone.
    const isCleared = await withTimeout(works(clear), NOTE_MS, false)
    records ||= isCleared
    if (records && !vaultFirst) tell.vaultIsGone()
    return { vault: vaultFirst || records, records: records && others && flags }
  })
  if (!vault) return 'vault'
  return records ? undefined : 'records'
}

/** To be called at each start. True when the browser had ended before the last removal was whole, and it is now. */
export async function finishErasing(): Promise<boolean> {
  if ((await kvStore.get(ERASED)) === undefined) return false
  return withLock(VAULT_LOCK, async () => {
    const name = await kvStore.get(ERASED)
    const flag = attempt(() => localStorage.getItem(ERASED))
    // A browser that doesn't give local storage has kept nothing there.
    const isWhole = name === undefined || flag === undefined || flag === name
    if (!isWhole) {
      await deleteOtherDatabases()
      eraseAllFlags()
      // What came after the removal belongs to the wallet that stands now.
      if (!(await kvStore.get(VAULT))) await kvStore.clear()
    }
    await kvStore.del(ERASED)
    attempt(() => localStorage.removeItem(ERASED))
    return !isWhole
  })
}

const newName = () => String(Date.now())

async function works(work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work()
    return true
  } catch {
    return false
  }
}

function eraseAllFlags(name?: string): boolean {
  const isErased = [() => localStorage, () => sessionStorage].map(eraseFlags).every(Boolean)
  if (name !== undefined) attempt(() => localStorage.setItem(ERASED, name))
  return isErased
}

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
