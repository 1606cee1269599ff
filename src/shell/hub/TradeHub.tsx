import { useCommonT } from '#app/i18n/common.ts'
import { SETTLEMENT_CHAINS } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { hasPanel } from '#shell/panels.tsx'
import type { TabContext } from '#shell/tabs.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { Tiles } from '#app/ui/Tiles.tsx'
import { Title } from '#app/ui/Title.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { pickSpendRow } from '#core/chains/pickSpendRow.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { HUB_TILES, TRADE_HUB_GROUPS } from './hubTiles.ts'
import { useHubT } from './texts.ts'

/** Every way to trade, earn and move money: as tiles, or as a list by what they are for. */
export function TradeHub({ layout, open, portfolio }: TabContext) {
  const common = useCommonT()
  const t = useHubT()
  const home = SETTLEMENT_CHAINS[useSettingsStore((settings) => settings.settlementChain)]
  const tiles = HUB_TILES.filter(({ opens }) => hasPanel(opens)).map((tile) => {
    const isOwnCoin = 'name' in tile && tile.name === 'ZELVAR'
    return {
      id: isOwnCoin ? 'zelvar' : tile.opens,
      group: tile.group,
      icon: tile.icon,
      mark: 'coin' in tile && <TokenIcon symbol={tile.coin} />,
      name: 'name' in tile ? tile.name : t(tile.opens, home),
      note: t(isOwnCoin ? 'zelvar.sub' : `${tile.opens}.sub`, home),
      ...('tag' in tile && { tag: tile.tag === 'IRONWOOD' ? tile.tag : t(`tag.${tile.tag}`) }),
      lit: tile.opens === 'discover',
      onClick: () => (isOwnCoin ? open('swap', payZelvar(portfolio?.rows ?? [])) : open(tile.opens)),
    }
  })
  if (layout.trade === 'grid') {
    return (
      <>
        <Title>{common('nav.trade')}</Title>
        <Tiles label={common('nav.trade')} tiles={tiles} />
      </>
    )
  }
  return (
    <>
      <Title>{common('nav.trade')}</Title>
      {TRADE_HUB_GROUPS.map((group) => {
        const rows = tiles.filter((tile) => tile.group === group)
        return (
          rows.length > 0 && (
            <Section key={group} title={t(`group.${group}`)}>
              <Rows label={t(`group.${group}`)}>
                {rows.map(({ id, icon, mark, name, note, tag, onClick }) => (
                  <Row
                    key={id}
                    {...(mark ? { mark } : { icon })}
                    name={
                      <>
                        {name} {tag && <Tag>{tag}</Tag>}
                      </>
                    }
                    note={note}
                    go
                    onClick={onClick}
                  />
                ))}
              </Rows>
            </Section>
          )
        )
      })}
    </>
  )
}

/** Opens a swap into the wallet's own coin, out of what can best be spared. */
function payZelvar(rows: readonly PortfolioRow[]) {
  const row = pickSpendRow(rows)
  return { ...(row && { row }), prefill: { to: 'ZELVAR' } }
}
