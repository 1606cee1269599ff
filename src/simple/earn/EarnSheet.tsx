import { useQuery } from '@tanstack/react-query'

import { BigButton } from '#app/ui/BigButton.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { averageApy } from '#defi/earn/core/earnRecords.ts'
import { fetchEarnVaults } from '#defi/earn/earnClient.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import { stopEarningWay } from '#simple/asset/assetVerbs.ts'
import { LineIcon, lineName } from '#simple/home/MoneyRow.tsx'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { follow, leads, type Way } from '#simple/way.ts'

import { earnOptions } from './earnOptions.ts'
import { useEarnSheetT } from './texts.ts'

const POSITIONS: Way = { to: 'panel', view: 'positions' }

const withWorth = (name: string, { usd }: HoldingGroup) => (usd > 0 ? `${name} · ${formatUsd(usd)}` : name)

export function EarnSheet({ bridge, groups, openSheet, close }: SheetProps) {
  const t = useEarnSheetT()
  const { data: vaults = [] } = useQuery({
    queryKey: ['earn-vaults'],
    queryFn: () => fetchEarnVaults(),
    retry: false,
  })
  const stableRate = averageApy(vaults.filter(({ apy }) => apy > 0))?.toFixed(1)
  const options = earnOptions(groups, stableRate).filter(({ way }) => leads(way, bridge))
  const go = (way: Way) => {
    haptic('tick')
    close(() => follow(way, bridge, openSheet))
  }
  return (
    <>
      <PanelBar title={t('earn.title')} small onClose={() => close()} />
      {options.length === 0 ? (
        <p className="z-text">{t('earn.empty')}</p>
      ) : (
        <Rows>
          {options.map(({ line, isCash, rate, way }) => (
            <Row
              key={line.id}
              mark={<LineIcon line={line} />}
              name={withWorth(isCash ? t('earn.stablecoins') : lineName(line), line)}
              note={rate === undefined ? t('earn.noRate') : t('earn.rate', { pct: rate })}
              go={t('earn.start')}
              onClick={() => go(way)}
            />
          ))}
        </Rows>
      )}
      {groups.earning.length > 0 && (
        <Section title={t('earn.now')}>
          <Rows>
            {groups.earning.map((line) => (
              <Row
                key={line.id}
                mark={<LineIcon line={line} />}
                name={withWorth(line.earningOn ?? line.symbol, line)}
                note={t('earn.pill', { symbol: line.symbol })}
                go={t('earn.stop')}
                onClick={() => go(stopEarningWay(line))}
              />
            ))}
          </Rows>
        </Section>
      )}
      <p className="z-note">{t('earn.note')}</p>
      {leads(POSITIONS, bridge) && (
        <BigButton variant="plain" onClick={() => go(POSITIONS)}>
          {t('earn.all')}
        </BigButton>
      )}
    </>
  )
}
