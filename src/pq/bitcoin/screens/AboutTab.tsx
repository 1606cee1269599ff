import { Section } from '#app/ui/Section.tsx'

import { usePqbtcT } from './texts.ts'

const POINTS = {
  'about.protectsTitle': ['about.p1', 'about.p2', 'about.p3'],
  'about.notTitle': ['about.n1', 'about.n2', 'about.n3', 'about.n4', 'about.n5'],
  'about.scaleTitle': ['about.scaleFast', 'about.scaleSlow', 'level.both'],
} as const

export function AboutTab() {
  const t = usePqbtcT()
  return (
    <>
      {(Object.keys(POINTS) as (keyof typeof POINTS)[]).map((title) => (
        <Section key={title} title={t(title)}>
          <ul className="z-stack">
            {POINTS[title].map((point) => (
              <li key={point} className="z-text">
                {t(point)}
              </li>
            ))}
          </ul>
        </Section>
      ))}
      <p className="z-text">{t('about.recover')}</p>
      <p className="z-text">{t('about.noBranch')}</p>
    </>
  )
}
