import { blake2b } from '@noble/hashes/blake2.js'

import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

// Ids and signatures of version 5 transactions are a tree of hashes, each with a label of its own.

/** The five numbers that a version 5 transaction starts with. */
export interface ZcashHeader {
  version: number
  versionGroupId: number
  branchId: number
  lockTime: number
  expiryHeight: number
}

export function encodeZcashHeader(header: ZcashHeader): Uint8Array {
  return new ByteWriter('little')
    .u32(header.version)
    .u32(header.versionGroupId)
    .u32(header.branchId)
    .u32(header.lockTime)
    .u32(header.expiryHeight)
    .done()
}

export function zcashDigest(label: string | Uint8Array, ...parts: readonly Uint8Array[]): Uint8Array {
  const personalization = typeof label === 'string' ? utf8ToBytes(label) : label
  if (personalization.length !== 16) throw new Error(`personalization ${String(label)} must be 16 bytes`)
  return blake2b(concatBytes(...parts), { dkLen: 32, personalization })
}

// Of transactions without shielded parts.
const NO_SAPLING = hexToBytes('6f2fc8f98feafd94e74a0df4bed74391ee0b5a69945e4ced8ca8a095206f00ae')
const NO_ORCHARD = hexToBytes('9fbe4ed13b0c08e671c11a3407d84e1117cd45028a2eee1b9feae78b48a6e2c1')

/** The root of the tree. What `transparent` covers makes it an id or what a key signs. */
export function zcashRootDigest(header: ZcashHeader, transparent: Uint8Array): Uint8Array {
  const label = new ByteWriter('little').bytes(utf8ToBytes('ZcashTxHash_')).u32(header.branchId).done()
  const headerDigest = zcashDigest('ZTxIdHeadersHash', encodeZcashHeader(header))
  return zcashDigest(label, headerDigest, transparent, NO_SAPLING, NO_ORCHARD)
}
