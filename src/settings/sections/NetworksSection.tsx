import { effectiveNetworks, enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

export function NetworksSection({ open }: SectionProps) {
  const t = useSettingsT()
  const settings = useSettingsStore()
  return (
    <Section title={t('title.networks')}>
      <Rows>
        <Row
          id="settings-networks"
          bare
          icon="link"
          name={t('networks.manage', {
            on: enabledNetworks(settings).length,
            total: effectiveNetworks(settings).length,
          })}
          go
          onClick={() => open('networks')}
        />
        <SettingSwitch field="powerUser" icon="key" label={t('powerUser.label')} note={t('powerUser.note')} />
      </Rows>
    </Section>
  )
}
