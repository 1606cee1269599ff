/*
 * Draws the parts of a market that recur across the terminal: its mark, its signed changes and its
 * star. RowChange picks the figure from a row and leaves the sign and unit to SignedChange; the
 * star keeps no state and only reports a press.
 */
import { IconButton } from '#app/ui/IconButton.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { FoundMark } from '#portfolio/search/FoundMark.tsx'

import { signedPct } from './core/figureTexts.ts'
import { useDiscoverT } from './texts.ts'

export function MarketMark({ row, size }: { row: DiscoverRow; size: number }) {
  return <FoundMark token={{ ...row, address: row.tokenAddress }} size={size} badge={false} />
}

export function SignedChange({ percent, unit = '%' }: { percent: number; unit?: '%' | '' }) {
  return <Signed>{signedPct(percent) + unit}</Signed>
}

/** How an unchecked price has moved isn't known. */
export function RowChange({
  row,
  over,
  unit = '%',
}: {
  row: DiscoverRow
  over: '5m' | '1h' | '24h'
  unit?: '%' | ''
}) {
  // The period completes the field's name, so '5m' reads change5m; a new period needs a field
  // named to match.
  return row.uncheckedPrice ? '—' : <SignedChange percent={row[`change${over}`]} unit={unit} />
}

export function Star({
  symbol,
  starred,
  onToggle,
}: {
  symbol: string
  starred: boolean
  onToggle: () => void
}) {
  const t = useDiscoverT()
  return (
    <IconButton icon="star" label={t('discover.star', { symbol })} pressed={starred} onClick={onToggle} />
  )
}
