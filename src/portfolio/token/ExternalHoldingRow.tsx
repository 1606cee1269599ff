import { CoinMark } from '#app/ui/CoinMark.tsx'
import { HoldingRow } from '#app/ui/HoldingRow.tsx'
import { Money } from '#app/ui/Money.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { holdingPicture } from '#portfolio/core/holdingPicture.ts'

import { useTokenT } from './texts.ts'

export interface ExternalHoldingRowProps {
  row: ExternalHolding
  /** Follows the name, such as the holding's share of the total. */
  more: string
  pinned: boolean
  onOpen: (() => void) | undefined
}

export function ExternalHoldingRow({ row, more, pinned, onOpen }: ExternalHoldingRowProps) {
  const t = useTokenT()
  const { symbol, name, amount, usd, change24h, staleSince, nearUnverified } = row
  return (
    <HoldingRow
      mark={<CoinMark {...holdingPicture(row)} />}
      name={symbol}
      note={
        <>
          {name} {nearUnverified && <Money tone="wait">{t('ext.unverified')}</Money>}
          {isNativeCoin(row, 'QTC') && t('ext.postQuantum')}{' '}
          {staleSince === undefined ? (
            more && `· ${more}`
          ) : (
            <span title={t('ext.lastRead', { time: formatClock(staleSince) })}>
              <Money tone="wait">{t('ext.lastKnown')}</Money>
            </span>
          )}
        </>
      }
      value={formatUsd(usd)}
      under={formatAmount(amount, 8)}
      change={amount ? change24h : null}
      stale={staleSince !== undefined}
      pinned={pinned}
      onClick={onOpen}
    />
  )
}
