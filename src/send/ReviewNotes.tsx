import { useCommonT } from '#app/i18n/common.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { Party } from '#app/ui/Party.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { OfflineBanner } from '#mesh/screens/OfflineBanner.tsx'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { isFeeDear } from './isFeeDear.ts'
import { WarningBoxes } from './recipient/RecipientCheck.tsx'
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
  const ack = t('review.networkAck', { symbol: token.symbol, chain: chain.name })
  return (
    <>
      <Party
        label={common('common.to')}
        name={toName ?? t('review.noName')}
        address={to}
        stranger={!toName}
      />
      {transfer.offline && <OfflineBanner snapshotAt={transfer.offline.snapshotAt} />}
      <WarningBoxes
        warnings={mergeWarnings<{ level: string; code: string; message: string }>(recipient, notes)}
      />
      {isFeeDear(transfer, portfolio) && (
        <WarningBox tone="bad">{transactionT('pending.fee.overHalfPayment')}</WarningBox>
      )}
      {(scanNotes.length > 0 || wrongChain) && (
        <WarningBox
          tone="bad"
          agree={wrongChain ? { text: ack, checked: agreed, onChange: onAgree } : undefined}
        >
          {scanNotes.map((note) => (
            <p key={note}>{note}</p>
          ))}
        </WarningBox>
      )}
    </>
  )
}
