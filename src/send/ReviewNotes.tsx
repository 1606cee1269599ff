import { useCommonT } from '#app/i18n/common.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Face } from '#app/ui/Face.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { isFeeDear } from './isFeeDear.ts'
import { Warning } from './recipient/RecipientCheck.tsx'
import { mergeWarnings } from './recipient/recipientWarnings.ts'
import { useRecipientWarnings } from './recipient/useRecipientWarnings.ts'
import type { Transfer } from './adapters/transferAdapter.ts'
import { useSendT } from './texts.ts'

/** Who gets it, in full, and everything that speaks for a second look. */
export function ReviewNotes({
  transfer,
  portfolio,
  toName,
  scanNotes,
  wrongChain,
  agreed,
  onAgree,
}: {
  transfer: Transfer
  portfolio?: Portfolio | undefined
  toName: string | undefined
  scanNotes: readonly string[]
  /** The scanned request was for another network. */
  wrongChain: boolean
  agreed: boolean
  onAgree: (agreed: boolean) => void
}) {
  const t = useSendT()
  const common = useCommonT()
  const { account, to, notes, token, chain } = transfer
  const recipient = useRecipientWarnings(account, to).filter(
    ({ code }) => !toName || code !== 'known-contact',
  )
  return (
    <>
      <Rows>
        <Row
          mark={<Face name={toName ?? to.replace(/^0x/, '')} seed={to} />}
          name={toName ?? common('common.to')}
          note={<AddressText address={to} />}
          wholeNote
        />
      </Rows>
      {mergeWarnings<{ level: string; code: string; message: string }>(recipient, notes).map((warning) => (
        <Warning key={warning.code} {...warning} />
      ))}
      {isFeeDear(transfer, portfolio) && (
        <Notice tone="bad">{transactionT('pending.fee.overHalfPayment')}</Notice>
      )}
      {scanNotes.map((note) => (
        <Notice key={note} tone="bad">
          {note}
        </Notice>
      ))}
      {wrongChain && (
        <Check checked={agreed} onChange={onAgree}>
          {t('review.networkAck', { symbol: token.symbol, chain: chain.name })}
        </Check>
      )}
    </>
  )
}
