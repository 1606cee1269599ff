import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { BuildInfo } from './BuildInfo.tsx'
import { Overlay } from './Overlay.tsx'

const LearnMore = lazyScreen(() => import('#app/guide/LearnMore.tsx').then((file) => file.LearnMore))

export function AboutSection() {
  const t = useSettingsT()
  const [learning, learn] = useState(false)
  return (
    <Section title={t('sec.about')}>
      <Pane>
        <p className="z-text">
          {t('about.blurb')}
          <br />
          {t('about.fresh')}
        </p>
        <div>
          <Button intent="ghost" onClick={() => learn(true)}>
            {t('about.tour')}
          </Button>
        </div>
        <BuildInfo />
      </Pane>
      {learning && (
        <Overlay label={t('about.tour')}>
          <LearnMore onClose={() => learn(false)} />
        </Overlay>
      )}
    </Section>
  )
}
