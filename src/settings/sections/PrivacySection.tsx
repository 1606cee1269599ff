import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { hostHas } from '#config/deployment/backend.ts'
import { useSettingsT } from '#settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function PrivacySection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.privacy')}>
      <Rows>
        {hostHas('/rpc') && (
          <SettingSwitch
            field="useManagedRpc"
            icon="terminal"
            label={t('fastNet.label')}
            note={t('fastNet.note')}
          />
        )}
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
