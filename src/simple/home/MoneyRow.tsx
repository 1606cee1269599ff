import type { ReactNode } from 'react'

import { Change } from '#app/ui/Change.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { formatGroupAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import { holdingPicture } from '#portfolio/core/holdingPicture.ts'
import { staleSince } from '#portfolio/core/staleSince.ts'
import { symbolDisplayName } from '#portfolio/core/symbolDisplayName.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

export function MoneyRow({
  line,
  name,
  note,
  hidden,
  onClick,
}: {
  line: HoldingGroup
  name: string
  note: ReactNode
  hidden: boolean
  onClick: () => void
}) {
  const since = staleSinceOf(line)
  return (
    <Row
      mark={<LineIcon line={line} />}
      name={name}
      note={note}
      value={line.usd > 0 ? formatUsd(line.usd) : '—'}
      under={
        since !== undefined ? (
          <Money tone="wait">
            <Icon name="clock" /> {formatClock(since)}
          </Money>
        ) : line.usd > 0 ? (
          <Change percent={changeOf(line)} over="24h" />
        ) : (
          // Without a price the amount is all that is known.
          `${formatGroupAmount(line.amount)} ${line.symbol}`
        )
      }
      stale={since !== undefined}
      hidden={hidden}
      onClick={onClick}
    />
  )
}

export function LineIcon({ line, size }: { line: HoldingGroup; size?: number }) {
  if (line.holding) return <CoinMark {...holdingPicture(line.holding)} size={size} />
  const token = line.rows[0]?.token
  return (
    <TokenMark
      symbol={line.symbol}
      chainId={token?.chainId}
      address={token?.address}
      size={size}
      badge={line.rows.length === 1}
    />
  )
}

export const staleSinceOf = ({ rows, holding }: HoldingGroup) => staleSince(holding ? [holding] : rows)

export function lineName({ holding, name, symbol }: HoldingGroup): string {
  return holding ? name : symbolDisplayName(symbol)
}

/** A dollar coin that stands still has not fallen by 0.0%. */
export function changeOf({ change24h }: HoldingGroup): number | null {
  return change24h !== null && Math.abs(change24h) < 0.05 ? null : change24h
}
