import type { createKvStore } from './kvStore.ts'

type KeyStore = Pick<ReturnType<typeof createKvStore>, 'get' | 'add'>

/**
 * An AES-GCM key that code can use, and that can't be taken out of this browser. Made on first use. Nothing when the
 * browser doesn't keep it.
 */
export async function deviceKey(store: KeyStore, name: string): Promise<CryptoKey | undefined> {
  const stored = await storedDeviceKey(store, name)
  if (stored) return stored
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // `add` keeps two tabs that make it together on one key.
  await store.add(name, made).catch(() => undefined)
  return storedDeviceKey(store, name)
}

export async function storedDeviceKey(
  store: Pick<KeyStore, 'get'>,
  name: string,
): Promise<CryptoKey | undefined> {
  const stored = await store.get(name)
  return typeof CryptoKey !== 'undefined' && stored instanceof CryptoKey ? stored : undefined
}
