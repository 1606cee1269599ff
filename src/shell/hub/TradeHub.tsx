import { useCommonT } from '#app/i18n/common.ts'
import { TRADE_HUB_GROUPS } from '#app/guide/features/featureTiles.ts'
import { useFeaturesT } from '#app/guide/features/texts.ts'
import { useFeatureTiles } from '#app/guide/features/useFeatureTiles.tsx'
import type { TabContext } from '#shell/tabs.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { Tiles } from '#app/ui/Tiles.tsx'
import { Title } from '#app/ui/Title.tsx'
import { pickSpendRow } from '#core/chains/pickSpendRow.ts'

export function TradeHub({ layout, open, portfolio }: TabContext) {
  const common = useCommonT()
  const t = useFeaturesT()
  const buyZelvar = () => open('swap', { initial: pickSpendRow(portfolio?.rows ?? []), initialTo: 'ZELVAR' })
  const tiles = useFeatureTiles().map((tile) => ({
    ...tile,
    lit: tile.id === 'discover',
    ...(tile.id === 'zelvar' && { onClick: buyZelvar }),
  }))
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
              <Rows label={t(`group.${group}`)} paired>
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
