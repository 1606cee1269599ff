import { useEffect, useRef, useState } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import { type PartyNote, PartyNotes } from '#app/ui/flow/PartyNotes.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { Earlier } from '#chains/lookAtPayment.ts'
import { keepPayment, markSeen, markUnseen, type NewPayment, type PaymentOutcome } from '#chains/payments.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { type OnProgress, type Unsent, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { type Repeatable, repeatedPayment } from './repeatedPayment.ts'
import { useRepeatT } from './texts.ts'

/** Paying the same again takes a tick while the first may still land, or has landed where nobody saw it. */
export function useRepeat(explorerUrl: (hash: string, network: string) => string | undefined) {
  const t = useRepeatT()
  const [earlier, setEarlier] = useState<Earlier>()
  const [anotherSum, setAnotherSum] = useState('')
  const [isAnother, setIsAnother] = useState(false)
  const isClosed = useRef(false)
  /** What another tab has paid since then is news here. */
  const since = useRef(Infinity)
  useEffect(() => {
    isClosed.current = false
    since.current = Date.now()
    return () => void (isClosed.current = true)
  }, [])
  const look = useLatestCallback(async (next: Repeatable) => {
    setIsAnother(false)
    setAnotherSum(sumOf(next))
    setEarlier(await repeatedPayment(next, undefined, since.current))
  })
  /** Runs `send`, unless an equal payment has left since the review, as from another tab. */
  const guard = async <Ended extends { readonly is: string }>(
    next: Repeatable,
    send: () => Promise<Ended>,
  ): Promise<Ended | Unsent> => {
    const found = await repeatedPayment(next, undefined, since.current).catch(() => undefined)
    if (found && found.payment.id !== earlier?.payment.id) return unsent(new UserError(t('overtaken')))
    const answered = () => found && markSeen(found.payment.id).catch(() => undefined)
    if (found?.is !== 'open') await answered()
    const ended = await send()
    since.current = Date.now()
    // Where no network can say whether the earlier payment landed, it stays open: ask about it only once.
    if (found?.is === 'open' && ended.is !== 'unsent') await answered()
    if (isClosed.current && ended.is === 'done' && 'hash' in ended && typeof ended.hash === 'string')
      await markUnseen(ended.hash).catch(() => undefined)
    return ended
  }
  /** The same for a pipeline that doesn't keep its payment in the list by itself. */
  const pay = <Ended extends PaymentOutcome>(
    payment: NewPayment,
    onProgress: OnProgress | undefined,
    send: (onProgress: OnProgress) => Promise<Ended>,
  ) => guard(payment, () => keepPayment(payment, onProgress, send))
  const reviewed = <Page extends Partial<ReviewPage>>(page: Page): Page => {
    if (!earlier) return page
    const { hash } = earlier
    const { at, use, network, gets } = earlier.payment
    const sum = sumOf(earlier.payment)
    const isSwap = use === 'swap'
    // A bridge has only left by then.
    const title = {
      arrived: isSwap ? 'swap.arrived' : gets ? 'leftFor' : 'arrived',
      open: isSwap ? 'swap.open' : 'open',
      unknown: isSwap ? 'swap.unknown' : 'unknown',
    } as const
    const note: PartyNote = {
      tone: 'wait',
      title: t(title[earlier.is], { sum, time: formatClock(at) }),
      text: hash && (
        <Facts facts={{ [t('receipt')]: <ReceiptLink hash={hash} href={explorerUrl(hash, network)} /> }} />
      ),
      agree: {
        text: t(isSwap ? 'swap.another' : 'another', { sum: anotherSum }),
        checked: isAnother,
        onChange: setIsAnother,
      },
      missing: isAnother ? undefined : t('missing'),
    }
    if (page.party) return { ...page, party: { ...page.party, notes: [note, ...page.party.notes] } }
    // A swap has nobody to name.
    return {
      ...page,
      children: (
        <>
          <PartyNotes notes={[note]} />
          {page.children}
        </>
      ),
      missing: note.missing ?? page.missing,
    }
  }
  return {
    /** Before every review. */
    look,
    reviewed,
    guard,
    pay,
    /** The screen that sends is gone. */
    isClosed: () => isClosed.current,
  }
}

const sumOf = ({ amount, coin }: Pick<Repeatable, 'amount' | 'coin'>): string =>
  `${formatAmount(amount ?? 0, 8)} ${coin.symbol}`
