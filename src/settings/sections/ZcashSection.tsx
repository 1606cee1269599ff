import { DEFAULT_SERVICE_URLS } from '#app/settings/defaultSettings.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { SettingField } from './SettingField.tsx'

export function ZcashSection() {
  const t = useSettingsT()
  return (
    <Section title="Zcash">
      <Pane>
        <SettingField
          field="zcashExplorer"
          keep={(text) => text || DEFAULT_SERVICE_URLS.zcashExplorer}
          label={t('zcash.explorerLabel')}
        />
      </Pane>
    </Section>
  )
}
