// The user's own service keys lie sealed in the settings record. The key that opens them can't be taken out of this
// browser, so a copy of the record shows none of them. It does not protect them from code that runs in the page.

import { appKeys } from '#config/storageKeys/app.ts'
import { deviceKey, storedDeviceKey } from '#lib/deviceKey.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'

export interface SealedText {
  iv: Uint8Array<ArrayBuffer>
  ct: Uint8Array<ArrayBuffer>
}

/** `field` names the place in the record: what was sealed for one place doesn't open in another. */
export async function sealServiceKey(field: string, text: string): Promise<SealedText> {
  const key = await deviceKey(kvStore, appKeys.settingsKey)
  if (!key) throw new UserError('This browser could not keep the key for your service keys.')
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const algorithm = { name: 'AES-GCM', iv, additionalData: utf8ToBytes(field) }
  return {
    iv,
    ct: new Uint8Array(await crypto.subtle.encrypt(algorithm, key, utf8ToBytes(text))),
  }
}

/** Nothing when this device can't open it, as after its key was removed. */
export async function openServiceKey(field: string, { iv, ct }: SealedText): Promise<string | undefined> {
  try {
    const key = await storedDeviceKey(kvStore, appKeys.settingsKey)
    if (!key) return undefined
    const algorithm = { name: 'AES-GCM', iv, additionalData: utf8ToBytes(field) }
    return bytesToUtf8(new Uint8Array(await crypto.subtle.decrypt(algorithm, key, ct)))
  } catch {
    return undefined
  }
}

export function isSealedText(value: unknown): value is SealedText {
  const { iv, ct } = (value ?? {}) as Partial<SealedText>
  return iv instanceof Uint8Array && ct instanceof Uint8Array
}
