/*
 * Offers the field for the `etherscanApiKey` setting. As with the Ordiscan key, the section names
 * the setting and passes `asTyped`, and keeps no draft itself.
 */
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { asTyped, SettingField } from './SettingField.tsx'

export function TokenDiscoverySection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.tokenDiscovery')}>
      <Pane>
        <SettingField
          field="etherscanApiKey"
          keep={asTyped}
          label={t('etherscan.label')}
          placeholder={t('etherscan.placeholder')}
          note={t('etherscan.note')}
        />
      </Pane>
    </Section>
  )
}
