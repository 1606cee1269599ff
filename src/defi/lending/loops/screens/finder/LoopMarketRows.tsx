/*
 * Lists the ranked markets of one kind as radio rows and reports the id of the one chosen. Each
 * row joins the entry's title, risk tag, terms and remaining room with its net rate. The title and
 * the risk tones are exported so that the detail and risk views name and colour a loop in the same
 * way.
 */
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { compactText, factorText, pctText, usdText } from '#defi/lending/loops/core/figureTexts.ts'
import { debtUnitUsd } from '#defi/lending/loops/core/marketFigures.ts'
import { type BoardEntry, netAprOf } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'

export const RISK_TONES = { low: 'good', medium: 'wait', high: 'bad' } as const

/**
 * A stack has no debt side to name, so its title is the collateral alone.
 */
export const titleOf = ({ kind, pick: { market } }: Pick<BoardEntry, 'kind' | 'pick'>): string =>
  kind === 'stack' ? market.collateral.symbol : `${market.collateral.symbol} → ${market.debt.symbol}`

export function LoopMarketRows({
  entries,
  chosen,
  monUsd,
  disabled,
  onChoose,
}: {
  entries: readonly BoardEntry[]
  chosen: BoardEntry
  monUsd: number
  disabled: boolean
  onChoose: (marketId: string) => void
}) {
  const t = useLoopT()
  // The borrow-back has to be tested first; otherwise it would fall through to the leverage text.
  const termsOf = ({ kind, borrowBack, pick: { market, quote } }: BoardEntry) => {
    if (borrowBack)
      return t('row.borrowBack', { mon: compactText(borrowBack.monInHand), sym: market.debt.symbol })
    return kind === 'stack'
      ? t('row.stack')
      : t('row.loop', { lev: quote.leverage.toFixed(2), hf: factorText(quote.healthFactor) })
  }
  // The rank is just the position in `entries`, so they must arrive already sorted.
  const rows = entries.map((entry, rank) => {
    const { market, quote, riskLevel } = entry.pick
    // A capacity without a finite limit gives false, which the filter below drops from the note. A
    // finite one is turned into dollars: 1,000 units at 2 dollars show as 2,000.
    const room =
      Number.isFinite(quote.capacityEquity) &&
      t('row.room', { usd: usdText(quote.capacityEquity * debtUnitUsd(market, monUsd)) })
    return {
      id: market.id,
      name: `${rank + 1}. ${titleOf(entry)}`,
      note: (
        <>
          {market.protocol} <Tag tone={RISK_TONES[riskLevel]}>{t(`risk.${riskLevel}`)}</Tag>
          <br />
          {[termsOf(entry), room].filter(Boolean).join(' · ')}
        </>
      ),
      value: pctText(netAprOf(entry)),
      under: t('row.net'),
    }
  })
  return (
    <Section title={t('input.market')}>
      <RadioRows
        label={t('input.market')}
        rows={rows}
        chosen={chosen.pick.market.id}
        disabled={disabled}
        onChoose={onChoose}
      />
    </Section>
  )
}
