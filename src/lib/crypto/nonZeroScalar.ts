import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'

/** Reduces secret bytes into 1 … order − 1, and wipes them. With 16 bytes more than the order has, the bias is negligible. */
export function nonZeroScalar(secretBytes: Uint8Array, order: bigint): bigint {
  const scalar = (fromBigEndian(secretBytes) % (order - 1n)) + 1n
  wipe(secretBytes)
  return scalar
}
