/*
 * Offers the switch for the `powerUser` setting. It keeps no state and only names the field,
 * leaving the value to SettingSwitch.
 */
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function AdvancedSection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.advanced')}>
      <Rows>
        <SettingSwitch field="powerUser" icon="key" label={t('powerUser.label')} note={t('powerUser.note')} />
      </Rows>
    </Section>
  )
}
