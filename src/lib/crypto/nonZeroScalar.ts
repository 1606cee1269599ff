import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'

/** 16 bytes more than the order has make the bias negligible. */
export function nonZeroScalar(secretBytes: Uint8Array, order: bigint): bigint {
  const scalar = (fromBigEndian(secretBytes) % (order - 1n)) + 1n
  wipe(secretBytes)
  return scalar
}
