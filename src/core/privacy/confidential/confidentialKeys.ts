// The keys of a hidden balance in versions 2 and 3. Whoever has `secret` can prove updates of the balance; `kemSecret`
// opens the notes that were sent to it (X25519 with ML-KEM-1024, FIPS 203).

import { x25519 } from '@noble/curves/ed25519.js'

import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'

import { tagOfSecret } from './confidentialHashes.ts'

export interface ConfidentialKeys {
  secret: bigint
  tag: bigint
  /** The format's version, the X25519 key, the ML-KEM key. */
  kemPublicKey: Uint8Array
  kemSecret: { x25519: Uint8Array; mlkem: Uint8Array }
}

/** Whose keys they are. A changed letter hides every balance under that label. */
export const CONFIDENTIAL_LABELS = {
  account: 'ZELVAR-HUSHPOCKETRY-q3',
  importedKey: 'ZELVAR-HUSHPOCKETRY-q3/outsider',
  quillane: 'KOSTEN-BRAVLIDE-q7',
  tavrisk: 'PELMAR-QUOSTIN-h2',
} as const

const KEM_KEY_VERSION = 1
export const CONF_KEM_KEY_BYTES = 1 + 32 + KEM_MLKEM1024.publicKeyBytes
/** The version, a one-time X25519 key, the ML-KEM ciphertext, and 80 sealed bytes. */
export const CONF_NOTE_BYTES = 1 + 32 + KEM_MLKEM1024.cipherTextBytes + 80

export function deriveConfidentialKeys(ikm: Uint8Array, label: string): ConfidentialKeys {
  const expand = (info: string, length: number) => hkdfSha256(ikm, { salt: label, info, length })
  const secret = nonZeroScalar(expand('balance', 48), FIELD_P)
  const x25519Secret = expand('kem/x25519', 32)
  const kemSeed = expand('kem/ml-kem-1024', KEM_MLKEM1024.seedBytes)
  const mlkem = KEM_MLKEM1024.keygen(kemSeed)
  wipe(kemSeed)
  return {
    secret,
    tag: tagOfSecret(secret),
    kemPublicKey: concatBytes(
      Uint8Array.of(KEM_KEY_VERSION),
      x25519.getPublicKey(x25519Secret),
      mlkem.publicKey,
    ),
    kemSecret: { x25519: x25519Secret, mlkem: mlkem.secretKey },
  }
}
