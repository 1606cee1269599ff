import { memo } from 'react'

import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import {
  HELLOTRADE_CLASSES,
  helloTradeChange24h,
  helloTradeClassOf,
  helloTradeMark,
} from '#trading/hellotrade/core/markets.ts'
import type { HelloTradeInstrument } from '#trading/hellotrade/core/records.ts'
import { MarketRow } from '#trading/perps/screen/MarketRow.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useTicker } from './feedHooks.ts'
import { useHelloT } from './texts.ts'

interface Picking {
  chosen: string | undefined
  stale: boolean
  onPick: (symbol: string) => void
}

/** A tick redraws its own row and nothing else; typing in the ticket redraws no row. */
export const HelloMarketList = memo(function HelloMarketList({
  markets,
  ...picking
}: Picking & { markets: readonly HelloTradeInstrument[] }) {
  const t = usePerpsT()
  if (markets.length === 0) return <p className="z-text">{t('loadingMarkets')}</p>
  return (
    <div className="z-group z-perps__markets" role="group" aria-label={t('markets')}>
      {HELLOTRADE_CLASSES.map((cls) => {
        const group = markets.filter(({ symbol }) => helloTradeClassOf(symbol) === cls)
        return (
          group.length > 0 && (
            <Section key={cls} title={t(`class.${cls}`)}>
              <Rows>
                {group.map((market) => (
                  <LiveRow key={market.symbol} market={market} {...picking} />
                ))}
              </Rows>
            </Section>
          )
        )
      })}
    </div>
  )
})

function LiveRow({
  market: { symbol, maxLeverage },
  chosen,
  stale,
  onPick,
}: Picking & { market: HelloTradeInstrument }) {
  const t = useHelloT()
  const ticker = useTicker(symbol)
  const pill = ticker?.status === 'Closed' ? 'closed' : ticker?.status === 'Halted' ? 'halted' : undefined
  return (
    <MarketRow
      symbol={symbol}
      maxLeverage={maxLeverage}
      price={helloTradeMark(ticker)}
      change={helloTradeChange24h(ticker)}
      pill={pill && t(`hello.pill.${pill}`)}
      stale={stale}
      current={symbol === chosen}
      onPick={() => onPick(symbol)}
    />
  )
}
