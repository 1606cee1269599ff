// An order or a deposit is stored from before its broadcast until its end is known. Meanwhile no other is
// sent, not after a reload and not from a second tab either.
import { activeChain } from '#chains/activeChain.ts'
import { foundByAny } from '#chains/agreed.ts'
import { lookupOnEachNode } from '#chains/evm/broadcastOutcome.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { DROPPED_AFTER_MS } from '#chains/evm/pendingOutcome.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { tradingKeys } from '#config/storageKeys/trading.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { OnProgress, Outcome, Settled } from '#lib/outcome.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { KURU2_CHAIN } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { Precisions } from '#portfolio/kuru/core/kuru2Units.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'
import { rootAccountId } from '#trading/kuru/current/kuru2Reads.ts'
import { readKuru2Receipt } from '#trading/kuru/current/parseKuru2Receipt.ts'
import { parseKuruReceipt } from '#trading/kuru/legacy/kuruProtocol.ts'
import type { Landed } from '#trading/kuru/marketEvents.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

import { recordKuru2Placement } from './kuru2Ledger.ts'
import { recordKuruPlacement } from './kuruLedger.ts'

export interface InFlightOrder {
  readonly protocol: 'current' | 'legacy'
  readonly marketId: string
  readonly address: Hex
  readonly pricePrecision: string
  readonly sizePrecision: string
  readonly postOnly: boolean
}

export interface InFlight {
  readonly hash: Hex
  readonly atMs: number
  readonly order?: InFlightOrder | undefined
}

const keyOf = (owner: string) => tradingKeys.kuruInFlight + owner.toLowerCase()
const listOf = (owner: string) =>
  recordList<InFlight>({
    key: keyOf(owner),
    keep: 10,
    idOf: ({ hash }) => hash,
    isItem: (value): value is InFlight => isRecord(value) && typeof value['hash'] === 'string',
  })

export function inFlightOrder(
  protocol: InFlightOrder['protocol'],
  { id, address, params }: { id: string; address: Hex; params: Precisions },
  postOnly: boolean,
): InFlightOrder {
  const precisions = {
    pricePrecision: String(params.pricePrecision),
    sizePrecision: String(params.sizePrecision),
  }
  return { protocol, marketId: id, address, ...precisions, postOnly }
}

/** Runs one step of a job with its transaction stored for as long as its end is open. */
export async function trackInFlight(
  owner: string,
  order: InFlightOrder | undefined,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome<WithReceipt> | undefined>,
): Promise<Outcome<WithReceipt> | undefined> {
  let stored: Hex | undefined
  const store = async (hash: Hex) => {
    await listOf(owner).change((open) => {
      if (open.length > 0) throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
      return [{ hash, atMs: Date.now(), order }]
    })
    stored = hash
  }
  const settle = async <Ended extends Settled<WithReceipt> | undefined>(ended: Ended): Promise<Ended> => {
    // What can't be written now stays stored, and the next look writes it.
    const receipt = ended?.is === 'done' ? ended.receipt : undefined
    if (ended && stored) await removeEnded(owner, stored, Boolean(receipt), receipt).catch(console.error)
    return ended
  }
  const outcome = await send((progress) => {
    if (progress.step === 'broadcasting') progress.waitUntil?.(store(progress.hash as Hex))
    onProgress(progress)
  })
  if (outcome?.is !== 'unsure') return settle(outcome)
  // An order that may have landed must not be signed as a declined proposal.
  if (order)
    await settleReceipt('kuru', {
      chainId: KURU2_CHAIN,
      hash: outcome.hash,
      summary: `${order.marketId} (unconfirmed)`,
    })
  return { ...outcome, checkStatus: () => outcome.checkStatus().then(settle) }
}

/** Looks up what is stored, and answers with what is still open. */
export async function settleInFlight(owner: string): Promise<readonly InFlight[]> {
  const chain = activeChain(KURU2_CHAIN)
  const lookUp = async ({ hash, atMs }: InFlight) => {
    const status = await lookupOnEachNode(chain, hash)
    if (status === 'missing' && Date.now() - atMs <= DROPPED_AFTER_MS) return
    if (status !== 'pending' && status !== 'unknown') await removeEnded(owner, hash, status === 'success')
  }
  await Promise.allSettled((await listOf(owner).read()).map(lookUp))
  return listOf(owner).read()
}

/** Under a lock, since the sender and a refresh can find the same receipt: its fills are written once. */
function removeEnded(owner: string, hash: Hex, hasLanded: boolean, receipt?: Landed): Promise<void> {
  return withLock(keyOf(owner), async () => {
    const list = listOf(owner)
    const { order, atMs } = (await list.read()).find((open) => open.hash === hash) ?? {}
    if (order && hasLanded) {
      await record(owner, order, receipt?.logs.length ? receipt : await readWithLogs(hash))
      // After a reload or a lock, only the time when the order left ties it to a proposal.
      await settleReceipt('kuru', { chainId: KURU2_CHAIN, hash, summary: order.marketId }, atMs)
    }
    await list.change((all) => all.filter((open) => open.hash !== hash))
  })
}

/** An order always logs something, but a node may have lost it. */
async function readWithLogs(hash: Hex): Promise<Landed> {
  const found = await foundByAny(activeChain(KURU2_CHAIN), async (one) => {
    const { receipt } = await readReceipt(one, hash)
    return receipt.logs.length > 0 ? receipt : undefined
  })
  if (!found) throw new Error('No node gave a receipt with logs.')
  return found
}

async function record(owner: string, order: InFlightOrder, landed: Landed) {
  const { marketId: id, address, postOnly } = order
  const params = { pricePrecision: BigInt(order.pricePrecision), sizePrecision: BigInt(order.sizePrecision) }
  if (order.protocol === 'legacy')
    return recordKuruPlacement(
      owner,
      parseKuruReceipt(landed.transactionHash, address, landed.logs),
      { id, params },
      postOnly,
    )
  const receipt = readKuru2Receipt(landed, address, await rootAccountId(owner))
  await recordKuru2Placement(owner, receipt, id, params, postOnly)
}
