/*
 * Shows two sentences about the wallet, split by a line break, with the build details below them
 * in the same pane.
 */
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { BuildInfo } from './BuildInfo.tsx'

/**
 * Takes no props: its words come from the dictionary and the version part is left to BuildInfo.
 */
export function AboutSection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.about')}>
      <Pane>
        <p className="z-text">
          {t('about.blurb')}
          <br />
          {t('about.fresh')}
        </p>
        <BuildInfo />
      </Pane>
    </Section>
  )
}
