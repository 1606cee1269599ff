// A batch that reverted or was refused keeps its session nonce, and whoever saw it can submit it until its deadline.
// The next batch takes the same nonce, so only one of the two can run, unless the old one has run already.

import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { monad } from '#chains/evm/monad.ts'
import { sendingT } from '#chains/texts.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { asList } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'
import { AutopilotRefusal } from '#orders/autopilot/AutopilotRefusal.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import { isNoticeLost } from '#orders/isNoticeLost.ts'

interface OpenBatch {
  readonly hash: Hex
  /** The session's, in decimal. */
  readonly nonce: string
  /** The rules that have signed a batch with this nonce. */
  readonly rules?: readonly string[]
  /** Set by the page that sent the batch, once it has landed. */
  readonly landedAt?: number
}

const keyOf = (signer: Hex) => `${ordersKeys.openSessionBatch}:${signer}`
/** The rules whose failed batch may have run after all. Each hears of it itself, or its retry would trade again. */
const doubtedKeyOf = (signer: Hex) => `${keyOf(signer)}:doubted`

const readOpenBatch = async (signer: Hex) =>
  (await kvStore.get(keyOf(signer))) as OpenBatch | null | undefined

export async function noteOpenBatch(signer: Hex, hash: Hex, nonce: bigint, ruleId?: string): Promise<void> {
  const rules = new Set((await readOpenBatch(signer))?.rules)
  if (ruleId) rules.add(ruleId)
  await kvStore.set(keyOf(signer), { hash, nonce: String(nonce), rules: [...rules] } satisfies OpenBatch)
}

/** The record stays until the next batch begins, since a reload may remove the notice that this one has landed. */
export const noteLanded = (signer: Hex) =>
  kvStore.update(keyOf(signer), (open) => (isRecord(open) ? { ...open, landedAt: Date.now() } : null))

/**
 * Throws while the last batch waits for a block, and once when somebody else has made a failed one run. Who
 * asks the agent again, as after a reload, is told once that the earlier trade has landed; a rule knows that
 * by itself.
 */
export async function assertLastBatchEnded(
  signer: Hex,
  sessionNonce: bigint,
  ruleId?: string,
): Promise<void> {
  const { replayed, unseen } = await closeIfRun(signer, sessionNonce)
  if (unseen && !ruleId) throw new UserError(sendingT('onceLanded'), { code: 'earlier-landed' })
  const doubted = asList(await kvStore.get(doubtedKeyOf(signer)))
  const isDoubted = doubted.includes(ruleId)
  if (isDoubted)
    await kvStore.set(
      doubtedKeyOf(signer),
      doubted.filter((id) => id !== ruleId),
    )
  if (replayed || isDoubted) throw new AutopilotRefusal(t('earlierRan'))
}

/** "replayed": the open batch's nonce was used by another transaction than its own. "unseen": no page saw its trade land. */
async function closeIfRun(signer: Hex, sessionNonce: bigint) {
  const open = await readOpenBatch(signer)
  if (!open) return {}
  const isFromChat = !open.rules?.length
  if (open.landedAt) {
    await kvStore.set(keyOf(signer), null)
    return { unseen: isFromChat && isNoticeLost(open.landedAt) }
  }
  const { status } = await lookupTxStatus(monad(), open.hash)
  if (status === 'pending' || status === 'unknown')
    throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  if (sessionNonce <= BigInt(open.nonce)) return {}
  const replayed = status !== 'success'
  if (replayed) await kvStore.update(doubtedKeyOf(signer), (ids) => [...asList(ids), ...(open.rules ?? [])])
  await kvStore.set(keyOf(signer), null)
  return { replayed, unseen: !replayed && isFromChat }
}
