import { Button } from '#app/ui/Button.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { formatPercent } from '#lib/format/percent.ts'
import { formatGain } from '#lib/format/usd.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { type PerpPosition, positionAt } from '#trading/perps/core/perpMaths.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { aboutText, priceText, sizeText } from './figures.ts'

export function PerpPositionCard({
  position: told,
  mode,
  mark,
  fundingUsd,
  stale,
  disabled,
  onClose,
}: {
  position: PerpPosition
  /** "cross", "isolated" or the venue's own word. */
  mode: string
  mark: number
  /** Earned since it was opened. */
  fundingUsd?: number
  stale: boolean
  disabled: boolean
  onClose: () => void
}) {
  const t = usePerpsT()
  const position = positionAt(told, mark)
  const { symbol, isLong, pnl } = position
  const side = t(isLong ? 'long' : 'short')
  const modeText = mode === 'cross' || mode === 'isolated' ? t(`mode.${mode}`) : mode
  return (
    <PositionCard
      label={`${symbol}, ${side}`}
      head={{
        name: (
          <>
            {symbol} <Tag tone={isLong ? 'good' : 'bad'}>{side}</Tag>
          </>
        ),
        note: `${sizeText(position.size)} · ${formatUsd(position.notional)} · ${position.leverage}× ${modeText}`,
        value: <Signed>{formatGain(pnl)}</Signed>,
        under: formatPercent(position.roe * 100, 1),
        stale,
      }}
      figures={{
        [t('pos.entry')]: priceText(position.entry),
        [t('pos.mark')]: priceText(mark),
        [t('pos.liq')]: <Money tone="wait">{aboutText(position.liquidation)}</Money>,
        [t('margin')]: formatUsd(position.margin),
        [t('pos.funding')]: fundingUsd !== undefined && formatGain(fundingUsd),
      }}
      actions={
        <Button intent="ghost" disabled={disabled} onClick={onClose}>
          {t('pos.close')}
        </Button>
      }
    />
  )
}
