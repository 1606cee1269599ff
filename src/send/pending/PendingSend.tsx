import { findContact, useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { agoText } from '#app/i18n/agoText.ts'
import { localizePendingNote } from '#app/i18n/localizeTransactionText.ts'
import { Button } from '#app/ui/Button.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Money } from '#app/ui/Money.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Row } from '#app/ui/Row.tsx'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type SentTxOutcome, isGoneOutcome } from '#chains/evm/pendingOutcome.ts'
import { type ReplacementKind, canReplace } from '#chains/evm/replacement.ts'
import { dismissSent } from '#chains/evm/sentLedger.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { isEnded, statusOf } from './shownSends.ts'
import { usePendingT } from './texts.ts'

const TONES = {
  pending: 'wait',
  confirmed: 'good',
  failed: 'bad',
  dropped: 'bad',
  cancelled: undefined,
  replaced: undefined,
  unknown: undefined,
} as const

/** One payment, what became of it, and what can still be done. */
export function PendingSend({
  record,
  chain,
  outcome,
  latestNonce,
  now,
  hidden,
  onReplace,
}: {
  record: SentTxRecord
  chain: ChainDescriptor
  /** Absent before the first look. */
  outcome: SentTxOutcome | undefined
  latestNonce: number | null
  now: number
  hidden: boolean
  onReplace: (kind: ReplacementKind) => void
}) {
  const t = usePendingT()
  const contacts = useAddressBookStore((book) => book.contacts)
  const { symbol, amountUi, attempts, notReplaceableReason } = record
  const recipient = findContact(contacts, record.recipient, 'evm')?.label ?? shortAddress(record.recipient)
  const ended = isEnded(outcome)
  const tone = outcome && TONES[outcome.state]
  const can = (kind: ReplacementKind) => !ended && canReplace(record, latestNonce, kind).ok
  const changes = attempts.length - 1
  const mined = outcome && 'minedHash' in outcome ? outcome.minedHash : undefined
  const explorerOf = (hash: string) => `${chain.explorer}/tx/${hash}`
  const status = t(`pending.${statusOf(outcome)}`)
  const receipt = mined && explorerOf(mined)
  const notes = [
    outcome?.state === 'replaced' && t('pending.replacedNote'),
    outcome?.state === 'dropped' && t('pending.droppedNote'),
    !ended && !record.replaceable && notReplaceableReason && localizePendingNote(notReplaceableReason),
  ].filter((note) => typeof note === 'string')
  const title = t('pending.sendTitle', { recipient })
  return (
    <div data-notice={`${status} · ${title}`} data-notice-tone={tone ?? 'wait'}>
      <div className="z-row-and-key">
        <Row
          mark={
            <TokenMark
              symbol={symbol}
              chainId={record.chainId}
              address={record.data === '0x' ? undefined : record.to}
            />
          }
          name={title}
          note={[
            chain.name,
            agoText(record.createdAt, now),
            changes === 1 && t('pending.replacedOnce'),
            changes > 1 && t('pending.replacedTimes', { n: changes }),
          ]
            .filter(Boolean)
            .join(' · ')}
          wholeNote
          hidden={hidden}
          value={amountUi === null ? symbol : `${formatAmount(amountUi, 6)} ${symbol}`}
          under={
            <Money {...(tone && { tone })}>
              {/* What has ended takes one line; whoever wants to see it for themselves taps the word. */}
              {ended && receipt ? (
                <a href={receipt} target="_blank" rel="noopener noreferrer" title={mined}>
                  {status}
                </a>
              ) : (
                status
              )}
            </Money>
          }
        />
        {outcome && (ended || isGoneOutcome(outcome.state)) && (
          <IconButton
            icon="close"
            label={t('pending.dismiss')}
            onClick={() => void dismissSent(record.id).catch(() => undefined)}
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
                {changes > 0 && mined === hash && ` · ${t('pending.thisOneMined')}`}
              </li>
            ))}
          </ul>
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
