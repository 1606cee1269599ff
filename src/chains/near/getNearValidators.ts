import { asUnits } from '#lib/amounts/asUnits.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { nearRpcCall } from './nearRpc.ts'

export interface NearValidator {
  readonly accountId: string
  /** Yocto. */
  readonly stake: bigint
  readonly producedBlocks: number
  readonly expectedBlocks: number
  readonly producedChunks: number
  readonly expectedChunks: number
  readonly slashed: boolean
}

export function getNearValidators(fetch?: Fetch): Promise<NearValidator[]> {
  return nearRpcCall('validators', [null], readValidators, fetch)
}

function readValidators(answer: unknown): NearValidator[] {
  const list = asRecord(answer)['current_validators']
  if (!Array.isArray(list)) throw new TypeError('NEAR RPC: no validators')
  return list.map(asRecord).map((row) => ({
    accountId: asText(row['account_id']),
    stake: asUnits(row['stake']) ?? 0n,
    producedBlocks: asNumber(row['num_produced_blocks']) ?? 0,
    expectedBlocks: asNumber(row['num_expected_blocks']) ?? 0,
    producedChunks: asNumber(row['num_produced_chunks']) ?? 0,
    expectedChunks: asNumber(row['num_expected_chunks']) ?? 0,
    slashed: row['is_slashed'] === true,
  }))
}
