import { getTransactionReceipt } from 'viem/actions'

import type { Hex } from '#lib/encoding/hex.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { addSwapRecord } from '#portfolio/activity/swapRecords.ts'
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

/** Settles no receipt: the run has settled its own by id, and the newest open one would be somebody else's proposal. */
export async function recordAutopilotOutcome(
  batch: AutopilotBatch,
  owner: string,
  hash: string,
  explorer: string,
): Promise<void> {
  if (batch.family === 'kuru') return recordOrder(batch, owner, hash as Hex)
  const { from, to, amount, out } = batch.meta
  // So that a sweep finds it, also when no explorer does.
  if (!to.curated) addAcquiredToken({ ...to, chainId: 'monad' })
  await addSwapRecord({
    ts: Date.now(),
    fromChainId: 'monad',
    toChainId: 'monad',
    inSymbol: from.symbol,
    outSymbol: to.symbol,
    inAmount: amount,
    outAmount: out,
    hash,
    explorer,
    failed: false,
  })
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
