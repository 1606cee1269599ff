import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { asTyped, SettingField } from './SettingField.tsx'

export function KeySection({
  title,
  field,
  words,
}: {
  title: 'sec.ordinals' | 'sec.tokenDiscovery'
  field: 'ordiscanApiKey' | 'etherscanApiKey'
  /** Where the texts of the field begin. */
  words: 'ordinals' | 'etherscan'
}) {
  const t = useSettingsT()
  return (
    <Section title={t(title)}>
      <Pane>
        <SettingField
          field={field}
          keep={asTyped}
          label={t(`${words}.label`)}
          placeholder={t(`${words}.placeholder`)}
          note={t(`${words}.note`)}
        />
      </Pane>
    </Section>
  )
}
