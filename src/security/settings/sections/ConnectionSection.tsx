/*
 * Offers the switch for the `useManagedRpc` setting. Its texts go by another name, `fastNet`, so a
 * search for the field alone doesn't find them.
 */
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function ConnectionSection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.network')}>
      <Rows>
        <SettingSwitch
          field="useManagedRpc"
          icon="terminal"
          label={t('fastNet.label')}
          note={t('fastNet.note')}
        />
      </Rows>
    </Section>
  )
}
