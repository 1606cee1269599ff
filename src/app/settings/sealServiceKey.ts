// The user's own service keys lie sealed in the settings record. The key that opens them can't be taken out of this
// browser, so a copy of the record shows none of them. It does not protect them from code that runs in the page.

import { appKeys } from '#config/storageKeys/app.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'

export interface SealedText {
  iv: Uint8Array<ArrayBuffer>
  ct: Uint8Array<ArrayBuffer>
}

/** `field` names the place in the record: what was sealed for one place doesn't open in another. */
export async function sealServiceKey(field: string, text: string): Promise<SealedText> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const algorithm = { name: 'AES-GCM', iv, additionalData: utf8ToBytes(field) }
  return {
    iv,
    ct: new Uint8Array(await crypto.subtle.encrypt(algorithm, await deviceKey(), utf8ToBytes(text))),
  }
}

/** Nothing when this device can't open it, as after its key was removed. */
export async function openServiceKey(field: string, { iv, ct }: SealedText): Promise<string | undefined> {
  try {
    const key = await kvStore.get(appKeys.settingsKey)
    if (!isDeviceKey(key)) return undefined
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

/** Made once. `add` keeps two tabs that make it together on one key. */
async function deviceKey(): Promise<CryptoKey> {
  const name = appKeys.settingsKey
  const stored = await kvStore.get(name)
  if (isDeviceKey(stored)) return stored
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  await kvStore.add(name, made).catch(() => undefined)
  const kept = await kvStore.get(name)
  if (!isDeviceKey(kept)) throw new UserError('This browser could not keep the key for your service keys.')
  return kept
}

function isDeviceKey(value: unknown): value is CryptoKey {
  return typeof CryptoKey !== 'undefined' && value instanceof CryptoKey
}
