import { useState } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { UserError } from '#lib/UserError.ts'
import { useWatchT } from '#orders/watches/texts.ts'
import type { WatchRequest } from '#orders/watches/watchRequests.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { useArming } from './useArming.ts'

/** Each label with its multiple of the price. */
const ALERT_PRESETS = { '−30%': 0.7, '+50%': 1.5, '2×': 2, '5×': 5 }
type Preset = keyof typeof ALERT_PRESETS
const PRESETS = Object.keys(ALERT_PRESETS) as Preset[]

const sideOf = (preset: Preset) => (ALERT_PRESETS[preset] < 1 ? 'below' : 'above')

export function PriceAlertBlock({ row }: { row: DiscoverRow }) {
  const t = useWatchT()
  const { busy, problem, arm } = useArming()
  const [chosen, setChosen] = useState<Preset>()
  const { symbol, priceUsd, tokenAddress: token, chainId: chain } = row
  const request = (preset: Preset): WatchRequest => {
    if (!(priceUsd > 0)) throw new UserError(t('discover.alert.noPrice'))
    setChosen(preset)
    const side = sideOf(preset)
    const target = priceUsd * ALERT_PRESETS[preset]
    const label = `${symbol} ${side} ${formatUsdPrice(target, { plain: true })}`
    return {
      type: 'price',
      token,
      chain,
      side,
      target,
      label,
      action: { tool: 'buy_by_address', token, chain },
    }
  }
  const marked = problem ? undefined : chosen
  return (
    <Section title={t('discover.alert.title')}>
      <div className="z-group">
        <Choices
          look="fill"
          label={t('discover.alert.title')}
          choices={PRESETS.map((id) => ({ id, text: busy && id === chosen ? '…' : id, disabled: busy }))}
          chosen={marked}
          onChoose={(preset) => arm(() => request(preset))}
        />
        {problem ? (
          <Notice tone="bad">{problem}</Notice>
        ) : marked && !busy ? (
          <Notice tone="good">
            {t(sideOf(marked) === 'above' ? 'discover.alert.setAbove' : 'discover.alert.setBelow', {
              symbol,
              target: marked.replace('−', '-'),
            })}
          </Notice>
        ) : (
          <p className="z-note">{t('discover.alert.note')}</p>
        )}
      </div>
    </Section>
  )
}
