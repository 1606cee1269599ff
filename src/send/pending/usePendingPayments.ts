import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { sentRecords } from '#chains/evm/sentLedger.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { lookAtPayment, type PaymentLook } from '#chains/lookAtPayment.ts'
import { isOpenPayment, type Payment, paymentsToShow } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { poll } from '#lib/poll.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { pollWhileOpen } from './pollWhileOpen.ts'
import { isEnded, isStuck, openSteps, shownPayments } from './shownPayments.ts'
import { usePendingRead } from './usePendingRead.ts'

const CLOCK_MS = 15_000

const readAll = async () => ({
  payments: await paymentsToShow(),
  sent: await sentRecords(),
  readAt: Date.now(),
})

export interface PendingPayments {
  payments: readonly Payment[]
  looks: ReadonlyMap<string, PaymentLook>
  /** What a speed-up needs, by the payment's id. */
  sent: ReadonlyMap<string, SentTxRecord>
  /** For telling how long ago something was. */
  now: number
}

export function usePendingPayments(account: WalletAccount): PendingPayments {
  const queries = useQueryClient()
  const { payments: all = [], sent = [], readAt = 0 } = usePendingRead(readAll) ?? {}
  const [looks, setLooks] = useState<PendingPayments['looks']>(new Map())
  const [clock, setNow] = useState(Date.now)
  const now = Math.max(clock, readAt)

  const listed = shownPayments(all, account, now)
  const steps = openSteps(all, account, sent, now)
  const payments = [...listed, ...steps.filter((step) => isStuck(step, looks.get(step.id), now))]
  const waiting = [...listed.filter(isOpenPayment), ...steps]
  const checkStatus = useLatestCallback(async () => {
    const found = new Map<string, PaymentLook>()
    for (const payment of waiting) found.set(payment.id, await lookAtPayment(payment))
    return found
  })
  // Whatever is new is looked for at once.
  const attemptsOf = (id: string) => sent.find((record) => record.id === id)?.attempts.length ?? 1
  const subject = waiting.map(({ id }) => `${id} ${attemptsOf(id)}`).join()
  useEffect(() => {
    if (subject === '') return undefined
    return pollWhileOpen(checkStatus, (found) => {
      setLooks((before) => new Map([...before, ...found]))
      setNow(Date.now())
      if ([...found.values()].some(isEnded)) refreshMoney(queries)
    })
  }, [subject, checkStatus, queries])

  // Whoever claims a link tells only the escrow.
  const isInLink = listed.some(({ use, end, payout }) => use === 'link' && end?.is === 'done' && !payout)
  const { evmAddress } = account
  useEffect(() => {
    if (!isInLink) return undefined
    return poll(async () => (await import('#send/pay/links/payLinkRecords.ts')).refreshPayLinks(evmAddress), {
      everyMs: CLOCK_MS,
      paused: () => document.hidden,
    })
  }, [isInLink, evmAddress])

  const any = payments.length > 0
  useEffect(() => {
    if (!any) return undefined
    const timer = setInterval(() => {
      if (!document.hidden) setNow(Date.now())
    }, CLOCK_MS)
    return () => clearInterval(timer)
  }, [any])
  return { payments, looks, sent: new Map(sent.map((record) => [record.id, record])), now }
}
