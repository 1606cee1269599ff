/*
 * Turns a vault's secret scalars into the data that a deposit needs. Every scalar becomes a
 * signature, its hash becomes a commitment, and the commitments with the ordinary public key make
 * the witness script, whose SHA-256 is the witness program. The spending side calls the same
 * commitmentSignature, so the bytes it reveals are the bytes that were hashed here.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { payToWitness } from '#core/chains/utxo/outputScript.ts'
import { buildVaultScript } from '#core/pq/bitcoin/script/buildVaultScript.ts'
import { SEGWIT_PREFIX } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import { derSignature } from '#core/pq/bitcoin/transaction/derSignature.ts'
import { toSegwitAddress } from '#lib/encoding/bech32.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { R_HALF } from './curve.ts'
import type { VaultKeyPath, VaultSecret } from './VaultSecret.ts'

/** The public side of a vault key. */
export interface VaultLock {
  readonly path: VaultKeyPath
  /** The SHA-256 of the witness script, as hex. */
  readonly keyId: string
  readonly witnessScript: Uint8Array
  readonly scriptPubKey: Uint8Array
  readonly address: string
  /** In entry order. */
  readonly commitments: readonly Uint8Array[]
  readonly pubkey: Uint8Array
}

/** What reveals an entry: a signature that holds under a key made for it, for any message. */
export function commitmentSignature(scalar: bigint): Uint8Array {
  // The scalar itself stands as `s` and no message takes part; gateKeys later works out the public
  // keys under which this signature holds for a given transaction.
  return derSignature(R_HALF, scalar)
}

export function buildVaultLock({ path, scalars, ecdsaKey }: VaultSecret): VaultLock {
  const commitments = scalars.map((scalar) => hash160(commitmentSignature(scalar)))
  // Compared as hex, because a Set tells byte arrays apart by identity and would miss equal
  // contents.
  if (new Set(commitments.map(bytesToHex)).size < commitments.length)
    throw new Error('two commitments are the same')
  const pubkey = secp256k1.Point.BASE.multiply(ecdsaKey).toBytes(true)
  const witnessScript = buildVaultScript(commitments, pubkey, path.layout)
  const program = sha256(witnessScript)
  return {
    path,
    keyId: bytesToHex(program),
    witnessScript,
    scriptPubKey: payToWitness(0, program),
    address: toSegwitAddress(SEGWIT_PREFIX[path.network], 0, program),
    commitments,
    pubkey,
  }
}
