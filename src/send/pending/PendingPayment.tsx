import { nameOf } from '#app/contacts/people.ts'
import { agoText } from '#app/i18n/agoText.ts'
import { localizePendingNote } from '#app/i18n/localizeTransactionText.ts'
import { Button } from '#app/ui/Button.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Money } from '#app/ui/Money.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Row } from '#app/ui/Row.tsx'
import { type ReplacementKind, canReplace } from '#chains/evm/replacement.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import type { PaymentLook } from '#chains/lookAtPayment.ts'
import { dismissPayment, payeeOf, type Payment } from '#chains/payments.ts'
import { usePeople } from '#chains/people/usePeople.ts'
import { paymentTitle } from '#chains/paymentTitle.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { isEnded, isGone, isStuck, statusOf } from './shownPayments.ts'
import { usePendingT } from './texts.ts'

const OfflinePaymentCode = lazyScreen(() =>
  import('#mesh/screens/OfflinePaymentCode.tsx').then((file) => file.OfflinePaymentCode),
)

const TONES = {
  pending: 'wait',
  done: 'good',
  reverted: 'bad',
  dropped: 'bad',
  canceled: undefined,
  replaced: undefined,
  unsent: undefined,
  unknown: undefined,
  over: undefined,
} as const

/** What nobody could tell by then may stay unknown for good, as an operation that this device has forgotten. */
const HOPELESS_MS = 3_600_000

export function PendingPayment({
  payment,
  network,
  look,
  record,
  now,
  hidden,
  onReplace,
}: {
  payment: Payment
  /** Its name. */
  network: string
  /** Absent before the first look. */
  look: PaymentLook | undefined
  /** On EVM networks: what a speed-up needs. */
  record: SentTxRecord | undefined
  now: number
  hidden: boolean
  onReplace: (kind: ReplacementKind) => void
}) {
  const t = usePendingT()
  const { people } = usePeople()
  const { coin, amount, hash: first } = payment
  const to = payeeOf(payment)
  const recipient = nameOf(to, people) ?? shortAddress(to)
  const title =
    paymentTitle(payment) || t(payment.unlisted ? 'pending.step' : 'pending.sendTitle', { recipient })
  const ended = isEnded(look)
  const isLost =
    (look !== undefined && isGone(look)) || (look?.is === 'unknown' && now - payment.at > HOPELESS_MS)
  const isUnpaid = ended && payment.use === 'begun'
  const cameBack = payment.payout !== undefined && payment.payout !== 'arrived'
  const tone = isUnpaid || cameBack ? 'wait' : look && TONES[look.is]
  const can = (kind: ReplacementKind) =>
    record !== undefined && !ended && canReplace(record, look?.latestNonce ?? null, kind).ok
  // Nobody can look an operation up before a transaction carries it.
  const own = payment.isOperation ? [] : [{ hash: first, kind: 'original' as const }]
  const attempts = record?.attempts ?? own
  const changes = attempts.length - 1
  const settledBy = payment.end && (payment.end.hash ?? (payment.isOperation ? undefined : first))
  const explorerOf = (hash: string) => transactionPage(payment.network, hash)
  const isOffline = !ended && record?.offline === true
  const status = t(isOffline ? 'pending.offline' : `pending.${statusOf(payment, look)}`)
  const receipt = settledBy && explorerOf(settledBy)
  const notes = [
    look?.is === 'replaced' && t('pending.replacedNote'),
    look?.is === 'dropped' && t('pending.droppedNote'),
    look?.givesWay && isStuck(payment, look, now) && t('pending.givesWay'),
    !ended &&
      !record?.offline &&
      record?.notReplaceableReason &&
      localizePendingNote(record.notReplaceableReason),
  ].filter((note) => typeof note === 'string')
  return (
    <div data-notice={`${status} · ${title}`} data-notice-tone={tone ?? 'wait'}>
      <div className="z-row-and-key">
        <Row
          mark={
            <TokenMark
              symbol={coin.symbol}
              chainId={payment.network}
              address={coin.address === 'native' ? undefined : coin.address}
            />
          }
          name={title}
          note={[
            network,
            agoText(payment.at, now),
            changes === 1 && t('pending.replacedOnce'),
            changes > 1 && t('pending.replacedTimes', { n: changes }),
          ]
            .filter(Boolean)
            .join(' · ')}
          wholeNote
          hidden={hidden}
          value={amount === null ? coin.symbol : `${formatAmount(amount, 6)} ${coin.symbol}`}
          under={
            <Money {...(tone && { tone })}>
              {/* What has ended takes one line; whoever wants to see it for themselves taps the word. */}
              {ended && receipt ? (
                <a href={receipt} target="_blank" rel="noopener noreferrer" title={settledBy}>
                  {status}
                </a>
              ) : (
                status
              )}
            </Money>
          }
        />
        {look && (ended || isLost) && (
          <IconButton
            icon="close"
            label={t('pending.dismiss')}
            onClick={() => void dismissPayment(payment.id).catch(() => undefined)}
          />
        )}
      </div>
      {(!ended || changes > 0) && (
        <div className="z-row-foot">
          {notes.map((note) => (
            <p key={note} className="z-note">
              {note}
            </p>
          ))}
          <ul className="z-note">
            {attempts.map(({ hash, kind }) => (
              <li key={hash}>
                <ReceiptLink hash={hash} href={explorerOf(hash)} />
                {changes > 0 && ` · ${t(`pending.kind.${kind}`)}`}
                {changes > 0 && settledBy === hash && ` · ${t('pending.thisOneMined')}`}
              </li>
            ))}
          </ul>
          {isOffline && <OfflinePaymentCode hash={first} />}
          {(can('speedup') || can('cancel')) && (
            <div className="z-chips">
              {can('speedup') && (
                <Button intent="ghost" onClick={() => onReplace('speedup')}>
                  {t('pending.speedUp')}
                </Button>
              )}
              <Button intent="ghost" onClick={() => onReplace('cancel')}>
                {t('pending.cancel')}
              </Button>
            </div>
          )}
        </div>
      )}
    </div>
  )
}
