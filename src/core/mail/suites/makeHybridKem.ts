// ML-KEM-1024 joined with HQC: the shared secret holds as long as either does. The combiner binds the whole ciphertext
// and the public key, so neither half can be swapped for another.

import { sha256 } from '@noble/hashes/sha2.js'

import { HQC_SALT_BYTES, type HqcKem } from '#core/mail/hqc/makeHqcKem.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import type { KemSuite } from './KemSuite.ts'
import { KEM_MLKEM1024 as mlKem } from './mlKem1024.ts'

/**
 * Part of the label below, so a new value gives other shared secrets for the same keys and
 * ciphertexts.
 */
const HQC_REF_VERSION = '5.1.0'
/** The secret key ends with the hash of the public key. */
const HASH_BYTES = 32

export function makeHybridKem(id: number, hqc: HqcKem): KemSuite {
  // Enters both the salt and the info of the key derivation, which keeps the secrets of different
  // ids and HQC variants apart.
  const label = utf8ToBytes(`zelvar/kem/${id}/ml-kem-1024+${hqc.name}/ref-${HQC_REF_VERSION}`)
  const sizes = {
    publicKeyBytes: mlKem.publicKeyBytes + hqc.publicKeyBytes,
    secretKeyBytes: mlKem.secretKeyBytes + hqc.secretKeyBytes + HASH_BYTES,
    cipherTextBytes: mlKem.cipherTextBytes + hqc.cipherTextBytes,
    seedBytes: mlKem.seedBytes + hqc.seedBytes,
  }
  const assertLength = (what: string, bytes: Uint8Array, length: number) => {
    if (bytes.length !== length) throw new Error(`KEM ${id} ${what} has the wrong size`)
  }
  // Both directions must pass the secrets in the same order, ML-KEM first, or they derive
  // different keys. It wipes the arrays it is given, so a caller can't use them afterwards.
  const combine = (secrets: readonly Uint8Array[], cipherText: Uint8Array, publicKeyHash: Uint8Array) => {
    const material = concatBytes(...secrets)
    const shared = hkdfSha256(material, {
      salt: sha256(concatBytes(label, cipherText, publicKeyHash)),
      info: label,
    })
    wipe(material, ...secrets)
    return shared
  }

  return {
    id,
    ...sizes,

    keygen(seed) {
      if (seed.length !== sizes.seedBytes) throw new Error(`KEM ${id} needs a ${sizes.seedBytes}-byte seed`)
      // The front of the seed feeds ML-KEM and the rest HQC, so one seed always gives the same
      // pair of keys.
      const lattice = mlKem.keygen(seed.subarray(0, mlKem.seedBytes))
      const code = hqc.keygen(seed.subarray(mlKem.seedBytes))
      const publicKey = concatBytes(lattice.publicKey, code.publicKey)
      // Decapsulation receives no public key, yet needs the same hash that encapsulation mixed in,
      // so the secret key carries it along.
      const secretKey = concatBytes(lattice.secretKey, code.secretKey, sha256(publicKey))
      wipe(lattice.secretKey, code.secretKey)
      return { publicKey, secretKey }
    },

    encapsulate(publicKey, random) {
      // `subarray` shortens silently when the input is too short, so without this check the halves
      // would be cut wrongly.
      assertLength('public key', publicKey, sizes.publicKeyBytes)
      const lattice = mlKem.encapsulate(publicKey.subarray(0, mlKem.publicKeyBytes), random)
      // Drawn after the ML-KEM half has used `random`. With a seeded source, another order of
      // draws would give other envelopes.
      const coins = { m: random(hqc.messageBytes), salt: random(HQC_SALT_BYTES) }
      const code = hqc.encapsulate(publicKey.subarray(mlKem.publicKeyBytes), coins)
      wipe(coins.m)
      const cipherText = concatBytes(lattice.cipherText, code.cipherText)
      return {
        cipherText,
        sharedSecret: combine([lattice.sharedSecret, code.sharedSecret], cipherText, sha256(publicKey)),
      }
    },

    decapsulate(cipherText, secretKey) {
      assertLength('ciphertext', cipherText, sizes.cipherTextBytes)
      assertLength('secret key', secretKey, sizes.secretKeyBytes)
      // A damaged ML-KEM ciphertext of the right length doesn't throw but gives a different
      // secret. The mismatch shows only when something sealed under the combined key fails to
      // open.
      const secrets = [
        mlKem.decapsulate(
          cipherText.subarray(0, mlKem.cipherTextBytes),
          secretKey.subarray(0, mlKem.secretKeyBytes),
        ),
        hqc.decapsulate(
          cipherText.subarray(mlKem.cipherTextBytes),
          secretKey.subarray(mlKem.secretKeyBytes, -HASH_BYTES),
        ),
      ]
      return combine(secrets, cipherText, secretKey.subarray(-HASH_BYTES))
    },
  }
}
