// Seals what the page keeps of its mail: a version byte, a nonce, and XChaCha20-Poly1305 with the label as associated
// data. It hides the content and refuses any change, but not the return of an older record.

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'

import { labelled } from './mailFormat.ts'
import type { RandomBytes } from './RandomBytes.ts'

const STORE_VERSION = 1

/** The label of sealed sessions, which only the worker may open. */
export const SESSION_LABEL = 'session'

export function mailStoreSeal(
  key: Uint8Array,
  label: string,
  data: Uint8Array,
  random: RandomBytes,
): Uint8Array {
  return concatBytes(Uint8Array.of(STORE_VERSION), sealBytes(key, data, labelled(`store/${label}`), random))
}

export function mailStoreOpen(key: Uint8Array, label: string, sealed: Uint8Array): Uint8Array {
  if (sealed[0] !== STORE_VERSION) throw new Error('unknown mail store version')
  return openBytes(key, sealed.subarray(1), labelled(`store/${label}`))
}
