import type { IntentStatusReply } from '#intents/core/intentsOrder.ts'
import { lastPayMs } from '#intents/core/lastPayMs.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'

import { pqTransferAssets, pqTransferQuoteHours } from './core/pqTransferChains.ts'
import { isPayable, type PqTransferRecord } from './core/pqTransferRecord.ts'
import type { PqTransferLedger } from './pqTransferLedger.ts'
import { transferT as t } from './texts.ts'

const MINUTE_MS = 60_000
/** The service needs a moment before it knows a new order. */
const UNKNOWN_GRACE_MS = 3 * MINUTE_MS

/** How much the deposit has to be, in base units. Throws while there is any doubt that it is still awaited. */
export async function checkPqTransferPayable(
  record: PqTransferRecord,
  asset: IntentToken | undefined,
  { nowMs, askStatus }: { nowMs: number; askStatus: () => Promise<IntentStatusReply> },
): Promise<bigint> {
  const { from, fromAsset, createdAt, payTriedAt, depositMemo } = record
  if (!isPayable(record)) throw new UserError(t('alreadyPaid'))
  assertInTime(record, nowMs)
  const reply = await askStatus().catch(() => undefined)
  if (reply?.explicit) {
    if (reply.status !== 'PENDING_DEPOSIT') throw new UserError(t('closed'))
  } else {
    const ageMs = nowMs - createdAt
    if (payTriedAt !== undefined || ageMs > UNKNOWN_GRACE_MS || ageMs < 0)
      throw new UserError(t('notConfirmed'))
  }
  if (depositMemo) throw new UserError(t('memo'))
  if (asset?.id !== fromAsset || !pqTransferAssets([asset], from).length) throw new UserError(t('otherOrder'))
  const amount = parseAmount(record.amount, asset.decimals)
  if (typeof amount !== 'bigint' || amount <= 0n) throw new UserError(t('zero'))
  return amount
}

/** The Bitcoin vault asks before it signs: its search can take longer than a transfer waits for its deposit. */
export async function assertDepositInTime(
  ledger: Pick<PqTransferLedger, 'read'>,
  to: string,
  nowMs = Date.now(),
): Promise<void> {
  const record = (await ledger.read()).find(({ depositAddress }) => depositAddress === to)
  if (record) assertInTime(record, nowMs)
}

function assertInTime(record: PqTransferRecord, nowMs: number): void {
  if (nowMs > payableUntilMs(record)) throw new UserError(t('windowClosed'))
}

export const payableUntilMs = (record: PqTransferRecord): number =>
  lastPayMs(record, pqTransferQuoteHours(record.from))
