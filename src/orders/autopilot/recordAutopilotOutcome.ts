import { getTransactionReceipt } from 'viem/actions'

import { monadPublicClient } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { rootAccountId } from '#trading/kuru/current/kuru2Reads.ts'
import { describePlacement, readKuru2Receipt } from '#trading/kuru/current/parseKuru2Receipt.ts'
import {
  addKuru2Fills,
  kuru2FillRecords,
  kuru2OrderRecords,
  kuru2Orders,
} from '#trading/kuru/ledgers/kuru2Ledger.ts'

import type { AutopilotBatch, KuruBatch } from './autopilotBatch.ts'
import { recordMonadSwap } from './recordMonadSwap.ts'

/**
 * Gives the reason why a transaction that went through has placed no order. Settles no receipt: the newest
 * open one may be another proposal's.
 */
export async function recordAutopilotOutcome(
  batch: AutopilotBatch,
  owner: string,
  hash: string,
  explorer: string,
  vaultOf?: string,
): Promise<string | undefined> {
  try {
    if (batch.family === 'kuru') return await recordOrder(batch, owner, hash as Hex)
    await recordMonadSwap({ ...batch.meta, usd: batch.usd }, hash, explorer, { vaultOf })
  } catch (error) {
    console.error(error)
  }
  return undefined
}

async function recordOrder(
  { meta: { market } }: KuruBatch,
  owner: string,
  hash: Hex,
): Promise<string | undefined> {
  const [rootId, landed] = await Promise.all([
    rootAccountId(owner),
    getTransactionReceipt(monadPublicClient(), { hash }),
  ])
  const receipt = readKuru2Receipt(landed, market.address, rootId)
  await addKuru2Fills(owner, kuru2FillRecords(receipt, market.id, market.params))
  for (const order of kuru2OrderRecords(receipt, market.id, market.params, true))
    await kuru2Orders(owner).save(order)
  const { placed, takerFills, outcomes } = receipt
  return outcomes.length > 0 && placed.length + takerFills.length === 0
    ? describePlacement(receipt)
    : undefined
}
