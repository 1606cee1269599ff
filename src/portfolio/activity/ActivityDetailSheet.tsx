import { type ComponentType, createElement } from 'react'

import { LOCALES, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { BigLink } from '#app/ui/BigLink.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Party } from '#app/ui/Party.tsx'
import { RowMark } from '#app/ui/RowMark.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { englishNumber, UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { ACTIVITY_ICONS, ACTIVITY_SIGNS, formatActivityAmount } from './ActivityListRow.tsx'
import type { ActivityRow, Sum } from './activityRow.ts'
import { useActivityT } from './texts.ts'

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** With the code that carries it, for as long as it waits. */
    OfflinePaymentCode: ComponentType<{ hash: string }>
  }
}

/** Home has no use for the forms of all addresses. */
const SaveSender = lazyScreen(() => import('./SaveSender.tsx').then((file) => file.SaveSender))

/** Everything that is known of one transaction. */
export function ActivityDetailSheet({
  row,
  name,
  isLookalike,
  onClose,
}: {
  row: ActivityRow
  name: string | undefined
  isLookalike: boolean
  onClose: () => void
}) {
  const t = useActivityT()
  const common = useCommonT()
  const locale = useLocaleStore((state) => state.locale)
  const { kind, status, title, site, timestamp, amountUi, symbol, also, usdAtTime } = row
  const { counterparty, hash, feeUi, feeSymbol } = row
  const offlineCode = useSlot('OfflinePaymentCode')
  const kindText = t(`activity.kind.${kind}`)
  const sign = status !== 'failed' && status !== 'cancelled' ? ACTIVITY_SIGNS[kind] : ''
  const sumText = (sum: Sum | undefined, about = '') =>
    sum && sum.amountUi !== null && `${about}${formatActivityAmount(sum.amountUi)} ${sum.symbol}`
  const signed = (amount: number) => `${sign}${formatActivityAmount(amount)}`
  return (
    <BottomSheet
      label={t('activity.detail.label')}
      title={[title || kindText, site].filter(Boolean).join(' · ')}
      note={timestamp === 0 ? t('activity.timeUnknown') : momentText(timestamp, locale)}
      onClose={onClose}
    >
      {amountUi !== null && (
        <AmountLead
          mark={<RowMark icon={ACTIVITY_ICONS[kind]} />}
          amount={signed(amountUi)}
          symbol={symbol}
          note={
            also?.amountUi
              ? `${signed(also.amountUi)} ${also.symbol}`
              : usdAtTime !== null && `${t('activity.detail.valueAtTime')} · ${formatUsd(usdAtTime)}`
          }
        />
      )}
      {counterparty && (
        <Party
          label={t(kind === 'received' ? 'activity.detail.from' : 'activity.detail.to')}
          name={name ?? shortAddress(counterparty)}
          address={counterparty}
          stranger={!name}
        />
      )}
      {isLookalike && <Notice tone="bad">{t('activity.lookalike.text')}</Notice>}
      {kind === 'received' && !row.isGivenBack && counterparty && !isLookalike && (
        <>
          <div className="z-chips">
            <Button
              intent="ghost"
              icon="copy"
              onClick={() => void copyText(counterparty, t('activity.detail.copied'))}
            >
              {t('activity.detail.copy')}
            </Button>
          </div>
          {!name && <SaveSender address={counterparty} />}
        </>
      )}
      <Facts
        facts={{
          [t('activity.detail.type')]: title && kindText,
          [t('activity.detail.gets')]:
            row.gets &&
            [row.gets.amount !== undefined && `≈ ${formatActivityAmount(row.gets.amount)}`, row.gets.symbol]
              .filter(Boolean)
              .join(' '),
          [t('activity.detail.went')]: row.came && sumText(row),
          [t('activity.detail.came')]: sumText(row.came, row.came?.isExpected ? '≈ ' : ''),
          [t('activity.detail.serviceFee')]: sumText(row.serviceFee),
          [t('activity.detail.wallet')]: row.isVaults && t('activity.vault'),
          [t('activity.detail.status')]: t(
            status === 'confirmed' && row.became
              ? `activity.became.${row.became}`
              : `activity.status.${status}`,
          ),
          [common('common.network')]: row.chainName,
          [t('activity.detail.fee')]:
            feeUi === null
              ? UNKNOWN
              : `${englishNumber(feeUi, { maximumSignificantDigits: 4 })} ${feeSymbol ?? ''}`,
          [t('activity.detail.hash')]: hash ? (
            <>
              <AddressText address={hash} short />{' '}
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
      {status === 'confirmed' && row.payout && !row.became && (
        <p className="z-note">{t('activity.detail.payout', row.payout)}</p>
      )}
      {status === 'offline' && offlineCode && createElement(offlineCode, { hash })}
      {row.explorer && <BigLink href={row.explorer}>{t('activity.detail.viewExplorer')}</BigLink>}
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
