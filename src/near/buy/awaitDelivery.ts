import { intentStatus } from '#intents/intentStatus.ts'
import { report } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'

import { type BuyRun, closeBuy, closedError } from './buyRun.ts'
import { buyFlowT as t } from './flowTexts.ts'
import { nearBuys } from './nearBuys.ts'

const HOUR_MS = 3_600_000
const GRACE_MS = HOUR_MS / 2

const WAITING = [
  ['PROCESSING', 'near.buy.filling'],
  ['KNOWN_DEPOSIT_TX', 'near.buy.depositSeen'],
  ['INCOMPLETE_DEPOSIT', 'near.buy.depositShort'],
] as const

/** Returns once NEAR Intents has delivered. Throws a sentence that says where the money is when it hasn't. */
export async function awaitDelivery(run: BuyRun): Promise<void> {
  const { record, fetch, signal, onProgress, pollMs = 5000 } = run
  const { paid } = record
  const limitMs = (Date.parse(record.deadline ?? '') || record.createdAt + HOUR_MS) + GRACE_MS
  if (!record.depositTx && record.status === 'deposit') throw await closeUnpaid(run)
  for (;;) {
    signal?.throwIfAborted()
    const reply = await intentStatus(record.depositAddress, null, fetch).catch(() => undefined)
    const status = reply?.status
    if (status === 'SUCCESS') return
    if (status === 'REFUNDED' || status === 'FAILED')
      throw await notFilled(run, status, reply?.refundReason ?? '')
    const isUnseen = status === 'PENDING_DEPOSIT' && reply?.explicit === true
    const deposit = isUnseen ? await run.checkDeposit?.() : undefined
    if (deposit && deposit.is !== 'done')
      throw await closeBuy(run, 'the deposit was not made', t('neverPaid', { paid }))
    if (Date.now() > limitMs) {
      if (isUnseen && record.status === 'deposit' && !deposit)
        throw await closeBuy(run, 'no deposit by the deadline', t('neverSeen', { paid }))
      throw new UserError(t('notDelivered'))
    }
    const [, words = 'near.buy.waitingDeposit'] = WAITING.find(([named]) => named === status) ?? []
    report(onProgress, { doing: t(words) })
    await pause(pollMs)
  }
}

/** The window that began the buy may be paying it this very moment: either its hash or this end is stored, never both. */
async function closeUnpaid({ account, record }: BuyRun): Promise<UserError> {
  await nearBuys(account.nearAddress).patch(record.depositAddress, (stored) => {
    if (stored.depositTx) throw new UserError(t('changed'))
    return { ...stored, status: 'failed', note: 'the deposit was not made' }
  })
  return closedError(t('neverPaid', record))
}

function notFilled(run: BuyRun, status: 'REFUNDED' | 'FAILED', reason: string): Promise<UserError> {
  // The reason is the service's text: only a plain code joins our sentence.
  const why = /^\w{1,60}$/.test(reason) ? ` (${reason})` : ''
  const ending = status === 'REFUNDED' ? 'refunded' : 'failed'
  return closeBuy(run, reason, t(ending, { why }), ending)
}
