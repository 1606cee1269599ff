import { LOCALES, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BigLink } from '#app/ui/BigLink.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Title } from '#app/ui/Title.tsx'
import { englishNumber, UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { formatActivityAmount } from './ActivityListRow.tsx'
import type { ActivityRow } from './activityRow.ts'
import { useActivityT } from './texts.ts'

/** Everything that is known of one transaction. */
export function ActivityDetailSheet({
  row,
  name,
  onClose,
}: {
  row: ActivityRow
  name: string | undefined
  onClose: () => void
}) {
  const t = useActivityT()
  const common = useCommonT()
  const locale = useLocaleStore((state) => state.locale)
  const { kind, status, title, timestamp, amountUi, symbol, counterparty, hash, feeUi, feeSymbol } = row
  const kindText = t(`activity.kind.${kind}`)
  return (
    <BottomSheet label={t('activity.detail.label')} onClose={onClose}>
      <Title>{title || kindText}</Title>
      <Facts
        facts={{
          [t('activity.detail.type')]: kindText,
          [t('activity.detail.status')]: t(`activity.status.${status}`),
          [t('activity.detail.date')]: timestamp === 0 ? UNKNOWN : momentText(timestamp, locale),
          [common('common.network')]: row.chainName,
          [common('common.amount')]:
            amountUi === null ? UNKNOWN : `${formatActivityAmount(amountUi)} ${symbol}`,
          [t('activity.detail.valueAtTime')]: formatUsd(row.usdAtTime),
          [t(kind === 'received' ? 'activity.detail.from' : 'activity.detail.to')]: (
            <>
              {name && <b>{name} </b>}
              {counterparty ? <span className="z-mono">{counterparty}</span> : UNKNOWN}
            </>
          ),
          [t('activity.detail.fee')]:
            feeUi === null
              ? UNKNOWN
              : `${englishNumber(feeUi, { maximumSignificantDigits: 4 })} ${feeSymbol ?? ''}`,
          [t('activity.detail.hash')]: hash ? (
            <>
              <span className="z-mono">{hash}</span>{' '}
              <LinkButton onClick={() => void copyText(hash, t('activity.detail.hashCopied'))}>
                {common('act.copy')}
              </LinkButton>
            </>
          ) : (
            UNKNOWN
          ),
          [t('activity.detail.recordedBy')]: t(
            row.source === 'this wallet' ? 'activity.detail.byWallet' : 'activity.detail.byExplorer',
          ),
        }}
      />
      <Footer>
        {row.explorer && <BigLink href={row.explorer}>{t('activity.detail.viewExplorer')}</BigLink>}
        <BigButton variant="plain" onClick={onClose}>
          {common('act.close')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}

function momentText(time: number, locale: string): string {
  const language = LOCALES.find(({ code }) => code === locale)?.html
  return new Date(time).toLocaleString(language, {
    dateStyle: 'medium',
    timeStyle: 'short',
    hourCycle: 'h23',
  })
}
