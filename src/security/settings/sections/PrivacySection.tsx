/*
 * Offers the switch for the `privacyMode` setting. The section only supplies the field name, icon
 * and words, and keeps no copy of the value.
 */
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function PrivacySection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.privacy')}>
      <Rows>
        <SettingSwitch
          field="privacyMode"
          icon="ghost"
          label={t('privacyMode.label')}
          note={t('privacyMode.note')}
        />
      </Rows>
    </Section>
  )
}
