import type { RandomBytes } from '#core/mail/RandomBytes.ts'

/** A key encapsulation, named in bundles and envelopes by its id. Every shared secret has 32 bytes. */
export interface KemSuite {
  readonly id: number
  readonly publicKeyBytes: number
  readonly secretKeyBytes: number
  readonly cipherTextBytes: number
  readonly seedBytes: number
  keygen(seed: Uint8Array): { publicKey: Uint8Array; secretKey: Uint8Array }
  encapsulate(
    publicKey: Uint8Array,
    random: RandomBytes,
  ): { cipherText: Uint8Array; sharedSecret: Uint8Array }
  decapsulate(cipherText: Uint8Array, secretKey: Uint8Array): Uint8Array
}
