// What the keys of a vault sign. The payer is part of it, so nobody else can submit a signature.

import { sha256 } from '@noble/hashes/sha2.js'

import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** Solana's main network. */
const CLUSTER = 1

export interface VaultSigning {
  /** Base58. */
  readonly payer: string
  readonly vaultId: Uint8Array
  /** The vault's counter: each signature is good once. */
  readonly nonce: bigint
  /** Unix seconds. */
  readonly validUntil: number
  /** Which everyday key is the present one. */
  readonly hotIndex: number
}

/** Signed by the everyday key. */
export function pqSolExecDigest(signing: VaultSigning, expandedOp: Uint8Array): Uint8Array {
  return sha256(begin('exec', signing).bytes(expandedOp).done())
}

/** Signed by the root key. */
export function pqSolRotateDigest(signing: VaultSigning, newHot: Uint8Array, newIndex: number): Uint8Array {
  return sha256(begin('rotate', signing).bytes(newHot).u32(newIndex).done())
}

function begin(label: 'exec' | 'rotate', { payer, vaultId, nonce, validUntil, hotIndex }: VaultSigning) {
  return new ByteWriter('little')
    .bytes(utf8ToBytes(`ZELVAR-PQ-SOL-v1/${label}`))
    .u8(CLUSTER)
    .bytes(solanaAddressBytes(PQ_VAULT_PROGRAM_ID))
    .bytes(solanaAddressBytes(payer))
    .bytes(vaultId)
    .u64(nonce)
    .u64(validUntil)
    .u32(hotIndex)
}
