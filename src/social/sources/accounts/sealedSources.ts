// The linked accounts with their tokens, sealed under a key that can't be taken out of this browser. That protects a
// copy of the storage, not against code that runs in the page.

import { socialKeys } from '#config/storageKeys/social.ts'
import { attempt } from '#lib/attempt.ts'
import { deviceKey, storedDeviceKey } from '#lib/deviceKey.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { createKvStore } from '#lib/kvStore.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'

const KEY = 'key'
const keys = createKvStore(socialKeys.sources, 'k')

/** As it is stored, to see whether another tab has changed it. */
export const sealedRecord = (): string | null =>
  attempt(() => localStorage.getItem(socialKeys.sources)) ?? null

/** Nothing where the browser keeps no key. The accounts' own key goes with the last of them; `name` is that of another. */
export async function seal(value: unknown, name = KEY): Promise<string | undefined> {
  try {
    const key = await deviceKey(keys, name)
    if (!key) return undefined
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const ct = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, utf8ToBytes(JSON.stringify(value)))
    return JSON.stringify({ v: 1, iv: bytesToBase64(iv), ct: bytesToBase64(new Uint8Array(ct)) })
  } catch {
    return undefined
  }
}

/** What was sealed, unchecked. Nothing when there is none or this browser can't open it. */
export async function unseal(sealed: string | null, name = KEY): Promise<unknown> {
  try {
    const record: unknown = JSON.parse(sealed ?? 'null')
    if (!isRecord(record) || record['v'] !== 1) return undefined
    const { iv, ct } = record as { iv: string; ct: string }
    const key = await storedDeviceKey(keys, name)
    if (!key) return undefined
    const algorithm = { name: 'AES-GCM', iv: base64ToBytes(iv) }
    return JSON.parse(
      bytesToUtf8(new Uint8Array(await crypto.subtle.decrypt(algorithm, key, base64ToBytes(ct)))),
    ) as unknown
  } catch {
    return undefined
  }
}

/** False where the browser keeps nothing: the accounts then last as long as the page. */
export async function sealSources(accounts: readonly LinkedSource[]): Promise<boolean> {
  const record = await seal(accounts)
  if (record === undefined) return false
  const write = (): boolean | undefined =>
    attempt(() => {
      localStorage.setItem(socialKeys.sources, record)
      return true
    })
  if (write()) return true
  // Full. Posts can be read again; the accounts would have to be linked again.
  attempt(() => localStorage.removeItem(socialKeys.sourcesPosts))
  return write() ?? false
}

export const openSources = (): Promise<unknown> => unseal(sealedRecord())

export async function forgetSources(): Promise<void> {
  attempt(() => localStorage.removeItem(socialKeys.sources))
  await keys.del(KEY).catch(() => undefined)
}
