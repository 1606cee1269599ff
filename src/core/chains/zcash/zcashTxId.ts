/*
 * Reads facts off a finished v5 transaction: the id, by parsing it and hashing the parts that
 * count, and the expiry height, cut straight from the hex.
 */
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { encodeOutput, readLength, readOutput } from '#core/chains/utxo/transactionCodec.ts'

import { zcashDigest, zcashRootDigest } from './zip244.ts'

/** The id of a version 5 transaction without shielded parts. Its signatures don't count. */
export function zcashTxId(hex: string): string {
  const reader = new ByteReader(hexToBytes(hex), 'little')
  // Fields are evaluated as written, so their order here must stay that of the bytes.
  const header = {
    version: reader.u32(),
    versionGroupId: reader.u32(),
    branchId: reader.u32(),
    lockTime: reader.u32(),
    expiryHeight: reader.u32(),
  }
  const outpoints: Uint8Array[] = []
  const sequences: Uint8Array[] = []
  for (let left = readLength(reader); left > 0; left--) {
    outpoints.push(reader.bytes(36))
    // Skips the unlocking script, so signatures don't reach the id.
    reader.bytes(readLength(reader))
    sequences.push(reader.bytes(4))
  }
  const outputs = Array.from({ length: readLength(reader) }, () => encodeOutput(readOutput(reader)))
  const transparent = zcashDigest(
    'ZTxIdTranspaHash',
    zcashDigest('ZTxIdPrevoutHash', ...outpoints),
    zcashDigest('ZTxIdSequencHash', ...sequences),
    zcashDigest('ZTxIdOutputsHash', ...outputs),
  )
  // Ids are shown with their bytes reversed.
  return bytesToHex(zcashRootDigest(header, transparent).reverse())
}

/** The last block that may hold the transaction. The hex has no "0x". */
export function zcashExpiryHeightOf(hex: string): number {
  // Four numbers of 8 digits come before it. The digits e8c62d00, lowest byte first, are 0x2dc6e8,
  // or 3,000,040.
  const digits = hex.slice(32, 40)
  if (!/^[0-9a-f]{8}$/i.test(digits)) throw new Error('Not a Zcash v5 transaction.')
  return Number(fromLittleEndian(hexToBytes(digits)))
}
