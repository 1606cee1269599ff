/*
 * Offers the field for the `ordiscanApiKey` setting. The section holds no draft of the key; it
 * names the setting and passes `asTyped` as the field's `keep`.
 */
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

import { asTyped, SettingField } from './SettingField.tsx'

export function OrdinalsSection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.ordinals')}>
      <Pane>
        <SettingField
          field="ordiscanApiKey"
          keep={asTyped}
          label={t('ordinals.label')}
          placeholder={t('ordinals.placeholder')}
          note={t('ordinals.note')}
        />
      </Pane>
    </Section>
  )
}
