import type { Family } from './Family.ts'

/** Small records that only the same wallet on the same device opens. */
export interface CacheMethods {
  cacheId(deviceSalt: Uint8Array): string
  cacheSeal(label: string, plaintext: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  cacheOpen(label: string, sealed: Uint8Array, deviceSalt: Uint8Array): Uint8Array
}

export const cache: Family<CacheMethods> = {
  cacheId: ['open', 1],
  cacheSeal: ['open', 3],
  cacheOpen: ['open', 3],
}
