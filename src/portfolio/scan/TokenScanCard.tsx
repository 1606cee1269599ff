import { useSettingsStore } from '#app/settings/settings.ts'
import { Figures } from '#app/ui/Figures.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { formatPercent } from '#lib/format/percent.ts'
import { signedText } from '#lib/format/signedText.ts'
import { formatUsdCompact } from '#lib/format/usd.ts'
import { PriceChart } from '#portfolio/market/charts/PriceChart.tsx'
import { priceText } from '#portfolio/market/priceText.ts'
import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'
import { FoundMark } from '#portfolio/search/FoundMark.tsx'
import { stockMeta } from '#portfolio/stocks/core/stockTokens.ts'

import type { TokenScan } from './core/tokenScan.ts'
import { scanFlagText } from './scanFlagText.ts'
import { useScanT } from './texts.ts'

const FLAG_LOOKS = {
  good: { tone: 'good', icon: 'check' },
  warn: { tone: 'wait', icon: 'warn' },
  bad: { tone: 'bad', icon: 'failed' },
} as const

interface TokenScanCardProps {
  scan: TokenScan | null
  /** What its list or search said of it. */
  token: Pick<TokenHit, 'chainId' | 'chainName' | 'address' | 'symbol' | 'priceUsd' | 'uncheckedPrice'>
}

export function TokenScanCard({ scan, token }: TokenScanCardProps) {
  const t = useScanT()
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  const stock = stockMeta(token.chainId, token.address)
  const { symbol, chainName: chain } = token
  const head = (
    <>
      <Rows>
        <Row
          mark={<FoundMark token={scan ?? token} size={44} />}
          name={scan?.name ?? stock?.name ?? symbol}
          note={[scan?.symbol ?? symbol, chain, scan?.dexId].filter(Boolean).join(' · ')}
          wholeNote
          value={priceText(scan?.priceUsd || scan?.uncheckedPrice ? scan : token)}
          under={typeof scan?.priceChange24h === 'number' && <DayChange percent={scan.priceChange24h} />}
        />
      </Rows>
      {stock && <p className="z-text">{t('scan.stock', { name: stock.name })}</p>}
      {copiesVerifiedTicker(scan ?? token) && (
        <WarningBox tone="bad">{t('scan.copy', scan ?? token)}</WarningBox>
      )}
    </>
  )
  if (!scan)
    return (
      <>
        {head}
        <WarningBox>{t(privacyMode ? 'scan.private' : 'scan.noData', { symbol, chain })}</WarningBox>
      </>
    )
  const links = [...scan.socials, ...(scan.websites > 0 ? [t('scan.website')] : [])]
  return (
    <>
      {head}
      <Pane>
        <ScanFigures scan={scan} />
        {links.length > 0 && <p className="z-note">{t('scan.links', { list: links.join(' · ') })}</p>}
        {scan.flags.map(({ level, label }) => (
          <Notice key={label} {...FLAG_LOOKS[level]}>
            {scanFlagText(label)}
          </Notice>
        ))}
        <p className="z-note">{t('scan.disclaimer')}</p>
      </Pane>
      <PriceChart chainId={scan.chainId} address={scan.address} saysToday={scan.priceChange24h !== null} />
    </>
  )
}

function DayChange({ percent }: { percent: number }) {
  return <Signed>{`${signedText(percent, (size) => formatPercent(size, 1))} 24h`}</Signed>
}

function ScanFigures({ scan }: { scan: TokenScan }) {
  const t = useScanT()
  const { ageDays, volume24h, buys24h, sells24h } = scan
  // A launchpad reports no trading at all, which is not the same as none.
  const isReported = scan.priceChange24h !== null || volume24h + buys24h + sells24h > 0
  const traded = (figure: string) => (isReported ? figure : '—')
  return (
    <Figures
      figures={{
        [t('scan.stat.liquidity')]: formatUsdCompact(scan.liquidityUsd),
        [t('scan.stat.volume')]: traded(formatUsdCompact(volume24h)),
        [t('scan.stat.mcap')]: formatUsdCompact(scan.marketCap ?? scan.fdv),
        [t('scan.stat.age')]:
          ageDays === null ? '—' : ageDays < 1 ? t('scan.ageLt1') : `${Math.round(ageDays)}d`,
        [t('scan.stat.buys')]: traded(buys24h.toLocaleString()),
        [t('scan.stat.sells')]: traded(sells24h.toLocaleString()),
      }}
    />
  )
}
