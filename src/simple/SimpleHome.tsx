import { Empty } from '#app/ui/Empty.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Keys } from '#app/ui/Keys.tsx'
import { useCountedFigure } from '#app/ui/motion/useCountedFigure.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SkinBuddy } from '#app/ui/skins/SkinBuddy.tsx'
import { Total } from '#app/ui/Total.tsx'
import { formatUsd } from '#lib/format/usd.ts'

import type { SimpleBridge } from './bridge.ts'
import { useSimpleT } from './texts.ts'

export function SimpleHome({ bridge: { portfolio, open, openWithRow } }: { bridge: SimpleBridge }) {
  const t = useSimpleT()
  const total = useCountedFigure<HTMLSpanElement>(portfolio?.totalUsd, formatUsd)
  const rows = portfolio?.rows.filter(({ raw }) => raw > 0n) ?? []
  return (
    <>
      <section className="z-over-halo">
        <Halo size={300} behind className="z-halo--corner" />
        <Total figure={total}>{portfolio ? formatUsd(portfolio.totalUsd) : '—'}</Total>
        <p className="z-total-line">{t('home.tagline')}</p>
      </section>
      <SkinBuddy />
      <Keys
        label={t('home.verbs')}
        keys={[
          { id: 'add', icon: 'plus', text: t('verb.add'), onClick: () => open('receive'), lit: true },
          { id: 'send', icon: 'send', text: t('verb.send'), onClick: () => open('send') },
        ]}
      />
      {portfolio && rows.length === 0 && (
        <Empty title={t('empty.title')} text={t('empty.body')}>
          <BigButton onClick={() => open('receive')}>{t('empty.cta')}</BigButton>
        </Empty>
      )}
      {rows.length > 0 && (
        <Section title={t('sec.money')}>
          <Rows>
            {rows.map((row) => (
              <Row
                key={`${row.chainId} ${row.token.address}`}
                name={row.token.symbol}
                note={row.chainName}
                value={row.usd === null ? '—' : formatUsd(row.usd)}
                under={`${row.ui} ${row.token.symbol}`}
                onClick={() => openWithRow('send', row)}
              />
            ))}
          </Rows>
        </Section>
      )}
    </>
  )
}
