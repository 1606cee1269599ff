/*
 * Turns one row of the holdings into the blocks of facts about its token: the gain of the
 * position, the way along its launch curve, the market figures and the contract. The blocks don't
 * depend on each other. The first three ask a hook for their data by the row, while the last reads
 * the row itself. A block with nothing to tell returns null, so a page can list them without
 * checking first. Facts that don't apply go to Facts as false or undefined under their translated
 * label, so two labels of one object must not read the same.
 */
import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ageText } from '#app/i18n/ageText.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { Change } from '#app/ui/Change.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { chainById } from '#core/chains/chains.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatPercent } from '#lib/format/percent.ts'
import { signedText } from '#lib/format/signedText.ts'
import { formatGain, formatUsdCompact, formatUsdPrice } from '#lib/format/usd.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { priceText } from '#portfolio/market/priceText.ts'
import type { TokenStats } from '#portfolio/market/charts/tokenStats.ts'

import { useDetailT } from './detailTexts.ts'
import { useLaunchProgress, usePosition, useTokenStats } from './useTokenFacts.ts'

/** By the swaps made here. */
export function PositionFacts({ row }: { row: PortfolioRow }) {
  const t = useDetailT()
  const position = usePosition(row)
  if (!position) return null
  const { unrealizedPnl, unrealizedPct, realizedPnl, avgCost } = position
  // The percentage arrives as a fraction: 0.125 becomes 12.5 before it is written, with its sign,
  // in brackets after the money. When it is null, the gain stands alone.
  const share = unrealizedPct === null ? '' : ` (${signed(unrealizedPct * 100)})`
  // An unrealised gain of exactly 0 is still a fact, and only null drops it. A realised gain of 0
  // means nothing to tell, and an average cost must be above 0 to be shown.
  return (
    <Facts
      pane
      facts={{
        [t('token.unrealised')]: unrealizedPnl !== null && <Gain usd={unrealizedPnl} share={share} />,
        [t('token.realised')]: realizedPnl !== 0 && <Gain usd={realizedPnl} />,
        [t('token.avgCost')]: avgCost > 0 && formatUsdPrice(avgCost),
      }}
    />
  )
}

/**
 * The share is joined to the money before Signed gets it, so both are one text.
 */
function Gain({ usd, share = '' }: { usd: number; share?: string }) {
  return <Signed>{formatGain(usd) + share}</Signed>
}

/**
 * Used further up, which works because the components run after the whole module has loaded.
 */
const signed = (percent: number) => signedText(percent, (size) => formatPercent(size, 1))

export function LaunchFacts({ row }: { row: PortfolioRow }) {
  const t = useDetailT()
  const progress = useLaunchProgress(row)
  if (!progress) return null
  // An undefined percentage leaves the heading without a number and the bar at 0. The bar goes
  // away once the token has graduated. When monToGraduate is null, the note says that the token is
  // still on the curve, without an amount.
  const { graduated, percent, monToGraduate } = progress
  const stage = graduated ? t('token.curve.graduated') : t('token.curve.onCurve')
  return (
    <Section title={t('token.curve.title')} aside={percent !== undefined && formatPercent(percent, 1)}>
      <Pane>
        {!graduated && <Progress percent={percent ?? 0} label={stage} />}
        <p className="z-note">
          {graduated
            ? t('token.curve.complete')
            : monToGraduate === null
              ? t('token.curve.still')
              : t('token.curve.more', { amount: formatAmount(monToGraduate, 0) })}
        </p>
      </Pane>
    </Section>
  )
}

export function MarketFacts({ row }: { row: PortfolioRow }) {
  const t = useDetailT()
  const { data: stats, isLoading } = useTokenStats(row)
  // Loading is asked before missing data; the other way round, the block would be absent until the
  // figures came.
  if (isLoading) return <GhostRows count={2} />
  if (!stats) return null
  // A market cap of 0 is kept, and fdv steps in when there is none. The note about the launch
  // needs the holders too: without them lastFact may show the age itself, and it would be told
  // twice.
  const { ageHours, holders, marketCap, fdv, change24h } = stats
  return (
    <Section title={t('token.market')} aside={stats.venue && <Tag>{stats.venue}</Tag>}>
      <div className="z-group">
        <Facts
          pane
          facts={{
            [t('token.stat.price')]: priceText(stats),
            [t('token.stat.h24')]: change24h === null ? UNKNOWN : <Change percent={change24h} decimals={2} />,
            [t('token.stat.mcap')]: formatUsdCompact(marketCap ?? fdv),
            [t('token.stat.liquidity')]: formatUsdCompact(stats.liquidityUsd),
            [t('token.stat.volume')]: formatUsdCompact(stats.volume24h),
            ...lastFact(stats, t),
          }}
        />
        {holders !== null && ageHours !== null && (
          <p className="z-note">
            {t('token.launched', { symbol: row.token.symbol, age: ageText(ageHours * 3_600_000) })}
          </p>
        )}
      </div>
    </Section>
  )
}

/** The best known sign of activity: holders, trades or age. */
function lastFact(
  { holders, buys24h, sells24h, ageHours }: TokenStats,
  t: ReturnType<typeof useDetailT>,
): Record<string, ReactNode> {
  // Zero holders is a known number, so the test is against null.
  if (holders !== null) return { [t('token.stat.holders')]: formatAmount(holders) }
  // One known side is enough, and the other counts as 0: 12 buys with unknown sells read as 12
  // against 0.
  if (buys24h !== null || sells24h !== null)
    return { [t('token.stat.flow')]: `${formatAmount(buys24h ?? 0)} / ${formatAmount(sells24h ?? 0)}` }
  // Hours become milliseconds for ageText: 48 hours are 172,800,000. With no age either, the fact
  // stays and says that it is unknown.
  return { [t('token.stat.age')]: ageHours === null ? UNKNOWN : ageText(ageHours * 3_600_000) }
}

export function ContractFacts({ row: { chainId, token } }: { row: PortfolioRow }) {
  const t = useDetailT()
  const common = useCommonT()
  // A chain that isn't found has no explorer, and the link is then left out. The address must be
  // absolute, or new URL throws, and must not end in a slash, because the path is joined to it.
  const explorer = chainById(chainId)?.explorer
  // A native coin has no contract to show. This return stands below the hooks because React needs
  // them called in the same order on every render.
  if (token.address === 'native') return null
  return (
    <Facts
      pane
      facts={{
        [t('token.contract')]: (
          <>
            <AddressText address={token.address} short />{' '}
            <LinkButton onClick={() => void copyText(token.address)}>{common('act.copy')}</LinkButton>
          </>
        ),
        [t('token.explorer')]: explorer && (
          <a href={`${explorer}/token/${token.address}`} target="_blank" rel="noopener noreferrer">
            {new URL(explorer).hostname}
          </a>
        ),
      }}
    />
  )
}
