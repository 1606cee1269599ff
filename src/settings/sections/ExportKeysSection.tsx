import { Section } from '#app/ui/Section.tsx'
import { AccountKeysReveal } from '#security/secrets/AccountKeysReveal.tsx'
import { useSettingsT } from '#settings/texts.ts'

export function ExportKeysSection() {
  const t = useSettingsT()
  return (
    <Section title={t('sec.exportKeys')}>
      <AccountKeysReveal />
    </Section>
  )
}
