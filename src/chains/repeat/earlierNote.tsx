import { Facts } from '#app/ui/Facts.tsx'
import type { PartyNote } from '#app/ui/flow/PartyNotes.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import type { Earlier } from '#chains/lookAtPayment.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatClock, formatDay } from '#lib/format/time.ts'

import type { Repeatable } from './repeatedPayment.ts'
import { repeatT as t } from './texts.ts'

export interface EarlierQuestion {
  readonly earlier: Earlier
  /** What would repeat it; nothing where it is another payment. */
  readonly next?: Repeatable
}

interface Answer {
  /** The earlier one is the last try of this payment. */
  readonly isLastTry: boolean
  /** The person has said that this is another payment. */
  readonly isAnother: boolean
  readonly onAnother: (isAnother: boolean) => void
}

/** What a review says of an earlier payment. One that may have been made already takes a tick. */
export function earlierNote(
  { earlier, next }: EarlierQuestion,
  { isLastTry, isAnother, onAnother }: Answer,
): PartyNote {
  const { payment, hash } = earlier
  const { at, use, network, gets } = payment
  const facts = { sum: sumOf(payment), time: formatClock(at) }
  if (earlier.givesWay || !next)
    return { tone: 'wait', title: t('waiting', facts), text: t(next || isLastTry ? 'givesWay' : 'both') }
  const isSwap = use === 'swap'
  // A bridge has only left by then.
  const title = {
    arrived: isSwap ? 'swap.arrived' : gets ? 'leftFor' : 'arrived',
    open: isSwap ? 'swap.open' : 'open',
    unknown: isSwap ? 'swap.unknown' : 'unknown',
  } as const
  const isRequestPaid = next.request !== undefined && earlier.is === 'arrived'
  return {
    tone: 'wait',
    title: isRequestPaid ? t('seemsPaid', { day: formatDay(at) }) : t(title[earlier.is], facts),
    text: hash && (
      <Facts facts={{ [t('receipt')]: <ReceiptLink hash={hash} href={transactionPage(network, hash)} /> }} />
    ),
    agree: {
      text: t(isSwap ? 'swap.another' : 'another', { sum: sumOf(next) }),
      checked: isAnother,
      onChange: onAnother,
    },
    missing: isAnother ? undefined : t('missing'),
  }
}

/** How much left a private balance, the list of payments doesn't say. */
const sumOf = ({ amount, coin }: Pick<Repeatable, 'amount' | 'coin'>): string =>
  amount === null ? coin.symbol : `${formatAmount(amount, 8)} ${coin.symbol}`
