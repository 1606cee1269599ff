import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Change } from '#app/ui/Change.tsx'
import { Chart } from '#app/ui/Chart.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { formatUsdPrice } from '#lib/format/usd.ts'

import {
  getCoinGeckoChart,
  getTokenChart,
  tokenChartSupported,
  type ChartData,
  type ChartRange,
} from './priceChart.ts'
import { useChartT } from './texts.ts'

/** A token of a network (`address` "native" for its coin), or a coin by CoinGecko's id. */
export type Charted = { chainId: string; address: string } | { coinId: string }

const RANGES = (['1H', '1D', '1W', '1M'] as const).map((id) => ({ id, text: id }))

/** Nothing where nobody keeps charts, and in privacy mode. */
export function PriceChart({ saysToday = false, ...of }: Charted & { saysToday?: boolean }) {
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  if (privacyMode || !('coinId' in of || tokenChartSupported(of.chainId))) return null
  return <ChartCard of={of} saysToday={saysToday} />
}

/** `saysToday`: the screen says how the day went, by another market. */
function ChartCard({ of, saysToday }: { of: Charted; saysToday: boolean }) {
  const t = useChartT()
  const [range, setRange] = useState<ChartRange>('1D')
  const { coinId, chainId, address } = { coinId: '', chainId: '', address: '', ...of }
  const chart = useQuery({
    queryKey: ['chart', coinId, chainId, address, range],
    queryFn: () => (coinId ? getCoinGeckoChart(coinId, range) : getTokenChart(chainId, address, range)),
    staleTime: 60_000,
  })
  const { data } = chart
  return (
    <Section
      title={t('chart.price')}
      aside={
        data && (
          <span>
            {data.source === 'curve' && <Tag>{t('chart.curveBadge')}</Tag>}{' '}
            {!(saysToday && range === '1D') && data.changePct !== null && (
              <Money>
                <Change percent={data.changePct} decimals={2} /> · {range}
              </Money>
            )}
          </span>
        )
      }
    >
      <div className="z-group">
        <div className="z-chart-room">
          <Drawing
            data={data}
            chainId={chainId}
            failed={chart.isError}
            onRetry={() => void chart.refetch()}
          />
        </div>
        {data?.source === 'curve' && (
          <p className="z-note">
            {joinSentences(t('chart.curveNote'), data.actualRange && t('chart.curveWeek'))}
          </p>
        )}
        <Choices label={t('chart.range')} look="quiet" choices={RANGES} chosen={range} onChoose={setRange} />
      </div>
    </Section>
  )
}

function Drawing({
  data,
  chainId,
  failed,
  onRetry,
}: {
  data: ChartData | null | undefined
  chainId: string
  failed: boolean
  onRetry: () => void
}) {
  const t = useChartT()
  const common = useCommonT()
  const [first, second] = data?.points ?? []
  if (data && second) {
    const { range, changePct } = data
    return (
      <Chart
        values={data.points.map(({ c }) => c)}
        label={t((changePct ?? 0) < 0 ? 'chart.falling' : 'chart.rising', { range })}
      />
    )
  }
  if (first) {
    return (
      <p className="z-note">
        <Money>{formatUsdPrice(first.c)}</Money> {t('chart.oneCandle')}
      </p>
    )
  }
  if (failed) {
    return (
      <p className="z-note">
        {t('chart.silent')} <LinkButton onClick={onRetry}>{common('act.retry')}</LinkButton>
      </p>
    )
  }
  if (data === undefined)
    return <span className="z-ghost z-ghost--chart" role="status" aria-label={common('common.loading')} />
  return <p className="z-note">{t(chainId === 'monad' ? 'chart.noTrades' : 'chart.noData')}</p>
}
