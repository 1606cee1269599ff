// Every key of a vault comes from its 32-byte root, by HKDF-SHA256 (RFC 5869) under a name of its own. Whoever has the
// root has the vault; no derived key tells anything about the root or another key.

import { x25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { KEM_MLKEM1024_HQC1 } from '#core/mail/suites/kemSuites.ts'
import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { type HybridKey, SIG_MLDSA87_ED25519 } from '#core/mail/suites/signatureSuites.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { KEM_BYTES, ROOT_BYTES } from '#passwords/core/constants.ts'
import { checkVaultIndex, deriveKey } from '#passwords/core/formats.ts'

export interface VaultKeys {
  readonly vaultIndex: number
  readonly vaultId: Uint8Array
  /** Seals the vault's own folder records. */
  readonly ownerWrapKey: Uint8Array
  /** Names the vault's own buckets. */
  readonly bucketKey: Uint8Array
  /** The secp256k1 key that pays for posts when the relay doesn't. */
  readonly storageKey: Uint8Array
  readonly storageAddress: Hex
  readonly x25519Priv: Uint8Array
  readonly x25519Pub: Uint8Array
  readonly kemSecret: Uint8Array
  readonly kemPub: Uint8Array
  readonly sigSecret: HybridKey
  readonly sigPublic: HybridKey
  /** ML-KEM with HQC; its public key is `kemPub`, then `hqcPub`. */
  readonly kem2Secret: Uint8Array
  readonly hqcPub: Uint8Array
  readonly slhSeed: Uint8Array
}

export function deriveVaultKeys(root: Uint8Array, vaultIndex = 0): VaultKeys {
  checkVaultIndex(vaultIndex)
  if (root.length !== ROOT_BYTES) throw new Error('kovraRoot must be 32 bytes')
  const named = (name: string, length = 32) => deriveKey(root, name, [], length)

  const storageKey = toBigEndian(nonZeroScalar(named('storage', 48), secp256k1.Point.Fn.ORDER), 32)
  const x25519Priv = named('kem-x25519')
  const [kemSeed, hqcSeed] = [named('kem-mlkem1024', 64), named('kem-hqc128')]
  const [pqSeed, edSeed] = [named('sig-mldsa87'), named('sig-ed25519')]
  const kem2Seed = concatBytes(kemSeed, hqcSeed)
  const kem = KEM_MLKEM1024.keygen(kemSeed)
  const kem2 = KEM_MLKEM1024_HQC1.keygen(kem2Seed)
  const sig = SIG_MLDSA87_ED25519.keygen(pqSeed, edSeed)
  wipe(kemSeed, hqcSeed, kem2Seed, pqSeed, edSeed)

  return {
    vaultIndex,
    vaultId: vaultIdOf(root),
    ownerWrapKey: named('owner-folder'),
    bucketKey: named('bucket'),
    storageKey,
    storageAddress: evmAddress(evmAccountId(secp256k1.getPublicKey(storageKey, false))),
    x25519Priv,
    x25519Pub: x25519.getPublicKey(x25519Priv),
    kemSecret: kem.secretKey,
    kemPub: kem.publicKey,
    sigSecret: sig.secretKey,
    sigPublic: sig.publicKey,
    kem2Secret: kem2.secretKey,
    hqcPub: kem2.publicKey.slice(KEM_BYTES),
    slhSeed: named('sig-slh128s', 48),
  }
}

export const vaultIdOf = (root: Uint8Array): Uint8Array => deriveKey(root, 'vault-id', [], 16)

export function wipeVaultKeys(keys: VaultKeys): void {
  wipe(keys.ownerWrapKey, keys.bucketKey, keys.storageKey, keys.x25519Priv, keys.kemSecret)
  wipe(keys.sigSecret.pq, keys.sigSecret.ed, keys.kem2Secret, keys.slhSeed)
}
