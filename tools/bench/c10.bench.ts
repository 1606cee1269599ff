import { sha256 } from '@noble/hashes/sha2.js'

import { c10Keygen, c10Sign } from '#core/pq/c10/c10.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'

import { ratio } from './ratio.ts'

const keypair = c10Keygen(Uint8Array.from({ length: 48 }, (_, at) => at))
const sign = () => c10Sign(keypair, new Uint8Array(32), new Uint8Array(16))

/** The two trees of one-time keys, the FORS trees and the two counter searches. The rest, about 1 %, counts against us. */
function hashCallsOf(signature: Uint8Array): number {
  const tree = 512 * (43 * 8 + 1) + 511
  const fors = 12 * (2 * 2048 + 2047)
  const counterAt = (offset: number) => Number(fromBigEndian(signature.subarray(offset, offset + 4)))
  return 2 * tree + fors + counterAt(3024) + counterAt(3860)
}

export async function bench() {
  const calls = hashCallsOf(sign())
  const oneBlock = new Uint8Array(38)
  const bareHashes = () => {
    for (let call = 0; call < calls; call++) sha256(oneBlock)
  }
  return {
    'A C10 signature against its count of bare SHA-256 calls (at most 1.3)': await ratio(sign, bareHashes, 5),
  }
}
