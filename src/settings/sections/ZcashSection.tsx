import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { ServerField } from './SettingField.tsx'

export function ZcashSection() {
  const t = useSettingsT()
  return (
    <Section title="Zcash">
      <Pane>
        <ServerField field="zcashExplorer" label={t('zcash.explorerLabel')} />
      </Pane>
    </Section>
  )
}
