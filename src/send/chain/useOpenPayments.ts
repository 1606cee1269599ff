import { useEffect, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { poll } from '#lib/poll.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { ChainSendAdapter } from './chainSendAdapter.ts'
import { sendPanelsT as t } from './texts.ts'

// These payments have no pending strip. So each is written down from before its broadcast until its sheet has shown its
// end: after a reload, a lock or in another tab, the next sheet on that network shows it and looks it up.

export interface OpenPayment {
  /** Of the sheet that made it, which has one open payment at most. */
  readonly id: string
  /** Network and account. */
  readonly payer: string
  readonly hash: string
  readonly to: string
  /** "0.04 BTC" */
  readonly sum: string
  readonly atMs: number
  /** A later sheet has found it. */
  readonly hasArrived?: boolean
}

/** As long as Bitcoin's nodes keep a transaction that waits. */
const KEEP_MS = 14 * 24 * 3_600_000
/** A store that hangs or fails must not lock the money in. */
const STORE_MS = 3000
const LOOK_EVERY_MS = 10_000

const payments = recordList<OpenPayment>({
  key: sendKeys.openPayments,
  keep: 40,
  idOf: ({ id }) => id,
  isItem: (value): value is OpenPayment =>
    isRecord(value) &&
    typeof value['atMs'] === 'number' &&
    ['id', 'payer', 'hash', 'to', 'sum'].every((name) => typeof value[name] === 'string'),
})

const ageOf = ({ atMs }: OpenPayment) => Math.abs(Date.now() - atMs)

export function useOpenPayments(payer: string, lookUp: ChainSendAdapter<never>['lookUp']) {
  const [id] = useState(() => crypto.randomUUID())
  const [earlier, setEarlier] = useState<readonly OpenPayment[]>([])
  const isEarlier = (one: OpenPayment) => one.payer === payer && one.id !== id && ageOf(one) < KEEP_MS
  const isShown = (one: OpenPayment) => earlier.some(({ hash }) => hash === one.hash)

  /** Before every review. */
  const read = useLatestCallback(async () => {
    const stored = await withTimeout(payments.read(), STORE_MS)
    if (stored) setEarlier(stored.filter(isEarlier))
  })
  useEffect(() => void read(), [payer, read])

  const sought = earlier.filter(({ hasArrived }) => !hasArrived)
  const look = useLatestCallback(async () => {
    for (const { hash } of sought) {
      const state = await lookUp?.(hash).catch(() => undefined)
      // That no node knows it proves nothing: its validity window went with its page.
      if (state?.is !== 'done' && state?.is !== 'reverted') continue
      const settled = state.is === 'done' ? (one: OpenPayment) => [{ ...one, hasArrived: true }] : () => []
      await payments.change((all) => all.flatMap((one) => (one.hash === hash ? settled(one) : one)))
      await read()
    }
  })
  const isLooking = lookUp !== undefined && sought.length > 0
  useEffect(() => (isLooking ? poll(look, { everyMs: LOOK_EVERY_MS }) : undefined), [isLooking, look])

  const write = async (payment: OpenPayment) => {
    let isOvertaken = false
    const written = payments.change((all) => {
      isOvertaken = all.some((one) => isEarlier(one) && !isShown(one))
      return isOvertaken ? all : [payment, ...all.filter((one) => one.id !== id && ageOf(one) < KEEP_MS)]
    })
    await withTimeout(written.catch(console.error), STORE_MS)
    if (isOvertaken) throw new UserError(t('open.overtaken'))
  }

  return {
    earlier,
    read,
    /** Writes the payment down, and stops its broadcast if one was opened that the review didn't show. */
    recording:
      (what: Pick<OpenPayment, 'to' | 'sum'>, onProgress: OnProgress): OnProgress =>
      (progress) => {
        const { step, hash, waitUntil } = progress
        if (step === 'broadcasting' && hash)
          waitUntil?.(write({ ...what, id, payer, hash, atMs: Date.now() }))
        onProgress(progress)
      },
    /** Its end is on the screen. The earlier ones go only with a payment that the person made in spite of them. */
    close: (wasPaid: boolean) => {
      const stays = (one: OpenPayment) => one.id !== id && !(wasPaid && isShown(one))
      payments.change((all) => all.filter(stays)).catch(console.error)
    },
  }
}
