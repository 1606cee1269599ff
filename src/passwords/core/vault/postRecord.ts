import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { sealEnvelope } from '#passwords/core/keys/envelope.ts'
import { encodeRecord } from '#passwords/core/records/recordParts.ts'
import type { VaultRecord } from '#passwords/core/records/VaultRecord.ts'

import type { VaultState } from './VaultState.ts'

/** Posts all parts in one transaction and answers with its block. Wipes the seal key before it waits. */
export async function postRecord(
  state: VaultState,
  record: VaultRecord,
  { bucket, sealKey }: { bucket: Hex; sealKey: Uint8Array },
  client: BucketClient,
): Promise<number> {
  let parts: Uint8Array[] = []
  let payloads: Uint8Array[]
  try {
    state.assertOpen()
    parts = encodeRecord(record, state.rng)
    payloads = parts.map((part) => sealEnvelope(sealKey, bucket, part, state.rng))
  } finally {
    wipe(sealKey, ...parts)
  }
  const { block } = await client.post(payloads.map((payload) => ({ bucket, payload })))
  state.reader.sawBlock(block)
  return block
}
