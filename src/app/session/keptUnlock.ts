// Lets an open wallet survive a reload of its tab. The password lies in storage that ends with the tab (in the
// extension: with the browser), sealed under a key that can't be taken out of this browser. Locking deletes the key,
// and with it every tab's record. It does not protect the password from code that runs in the page.

import { appKeys } from '#config/storageKeys/app.ts'
import { deviceKey } from '#lib/deviceKey.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { createKvStore } from '#lib/kvStore.ts'

import { extensionSessionStore, hasExtensionSessionStore } from './platform/extensionSessionStore.ts'
import { isIosExposed } from './platform/iosExposure.ts'

export interface UnlockSession {
  /** Base64, the tag at the end. */
  ct: string
  iv: string
  /** Milliseconds. */
  expiresAt: number
}

const RECORD = appKeys.unlockSession
const SETTING = appKeys.sessionPersist
const KEY = 'zelvar-session-key'
const keys = createKvStore('zelvar-session', 'keys')

/** Keeps the password for `lifetimeMs`, where keeping it is wanted. Like all of these, it never fails. */
export async function saveKeptUnlock(password: string, lifetimeMs: number): Promise<void> {
  if (lifetimeMs <= 0) return
  if (!keptUnlockAvailable()) return clearKeptUnlock()
  const key = await deviceKey(keys, KEY).catch(() => undefined)
  if (!key) return
  try {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const ct = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, utf8ToBytes(password))
    await writeRecord({
      ct: bytesToBase64(new Uint8Array(ct)),
      iv: bytesToBase64(iv),
      expiresAt: Date.now() + lifetimeMs,
    })
  } catch {
    await clearKeptUnlock()
  }
}

export async function readKeptUnlock(): Promise<{ password: string; expiresAt: number } | null> {
  if (!keptUnlockAvailable()) {
    await clearKeptUnlock()
    return null
  }
  const record = await validRecord()
  const key = record && (await keys.get(KEY).catch(() => undefined))
  if (record && key) {
    try {
      const algorithm = { name: 'AES-GCM', iv: base64ToBytes(record.iv) }
      const opened = await crypto.subtle.decrypt(algorithm, key as CryptoKey, base64ToBytes(record.ct))
      return { password: bytesToUtf8(new Uint8Array(opened)), expiresAt: record.expiresAt }
    } catch {
      // Another tab locked the wallet, and the key is a new one.
    }
  }
  // The key stays: a tab that opens with nothing to read must not close the others at their next reload.
  await removeRecord()
  return null
}

/** Null when nothing is kept. */
export async function keptUnlockExpiry(): Promise<number | null> {
  return (await validRecord())?.expiresAt ?? null
}

export async function extendKeptUnlock(lifetimeMs: number): Promise<void> {
  const record = await validRecord()
  if (record) await writeRecord({ ...record, expiresAt: Date.now() + lifetimeMs })
}

/** In every tab. */
export async function clearKeptUnlock(): Promise<void> {
  await Promise.allSettled([removeRecord(), keys.del(KEY)])
}

/** What the user asked for. On a device that can't keep a secret the answer is no. */
export function isSessionPersistWanted(): boolean {
  try {
    return localStorage.getItem(SETTING) === '1' && !isIosExposed()
  } catch {
    return false
  }
}

export async function setSessionPersist(wanted: boolean): Promise<void> {
  const on = wanted && !isIosExposed()
  try {
    if (on) localStorage.setItem(SETTING, '1')
    else localStorage.removeItem(SETTING)
  } catch {
    // Where nothing can be stored, nothing is kept.
  }
  if (!on && !hasExtensionSessionStore()) await clearKeptUnlock()
}

const keptUnlockAvailable = (): boolean => hasExtensionSessionStore() || isSessionPersistWanted()

async function validRecord(): Promise<UnlockSession | undefined> {
  if (!keptUnlockAvailable()) return undefined
  const { ct, iv, expiresAt } = ((await readRecord()) ?? {}) as Partial<UnlockSession>
  const valid =
    typeof ct === 'string' &&
    typeof iv === 'string' &&
    typeof expiresAt === 'number' &&
    Date.now() <= expiresAt
  return valid ? { ct, iv, expiresAt } : undefined
}

async function readRecord(): Promise<unknown> {
  try {
    const shared = extensionSessionStore()
    return shared ? (await shared.get(RECORD))[RECORD] : JSON.parse(sessionStorage.getItem(RECORD) ?? 'null')
  } catch {
    return undefined
  }
}

async function removeRecord(): Promise<void> {
  try {
    sessionStorage.removeItem(RECORD)
    await extensionSessionStore()?.remove(RECORD)
  } catch {
    // No storage, no record.
  }
}

async function writeRecord(record: UnlockSession): Promise<void> {
  try {
    const shared = extensionSessionStore()
    if (shared) await shared.set({ [RECORD]: record })
    else sessionStorage.setItem(RECORD, JSON.stringify(record))
  } catch {
    // Then the next visit asks for the password.
  }
}
