import { getTransactionReceipt } from 'viem/actions'

import type { Hex } from '#lib/encoding/hex.ts'
import { monadClient } from '#security/smartAccount/accountReads.ts'
import { rootAccountId } from '#trading/kuru/current/kuru2Reads.ts'
import { readKuru2Receipt } from '#trading/kuru/current/parseKuru2Receipt.ts'
import {
  addKuru2Fills,
  kuru2FillRecords,
  kuru2OrderRecords,
  kuru2Orders,
} from '#trading/kuru/ledgers/kuru2Ledger.ts'

import type { AutopilotBatch, KuruBatch } from './autopilotBatch.ts'
import { recordMonadSwap } from './recordMonadSwap.ts'

/** Settles no receipt: the run has settled its own by id, and the newest open one would be somebody else's proposal. */
export async function recordAutopilotOutcome(
  batch: AutopilotBatch,
  owner: string,
  hash: string,
  explorer: string,
): Promise<void> {
  if (batch.family === 'kuru') return recordOrder(batch, owner, hash as Hex)
  await recordMonadSwap(batch.meta, hash, explorer)
}

async function recordOrder({ meta: { market } }: KuruBatch, owner: string, hash: Hex): Promise<void> {
  const [rootId, landed] = await Promise.all([
    rootAccountId(owner),
    getTransactionReceipt(monadClient(), { hash }),
  ])
  const receipt = readKuru2Receipt(landed, market.address, rootId)
  await addKuru2Fills(owner, kuru2FillRecords(receipt, market.id, market.params))
  for (const order of kuru2OrderRecords(receipt, market.id, market.params, true))
    await kuru2Orders(owner).save(order)
}
