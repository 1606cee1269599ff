/*
 * Offers a row that leads to the password manager, provided that the host gave a way there.
 */
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { SectionProps } from '#security/settings/SectionProps.ts'
import { useSettingsT } from '#security/settings/texts.ts'

export function PasswordsSection({ onOpenPasswords }: SectionProps) {
  const t = useSettingsT()
  // Returns nothing, heading included, so that no empty section is left behind. It comes after the
  // hook, which keeps the hook order the same if the host's callback comes or goes.
  if (!onOpenPasswords) return null
  return (
    <Section title={t('sec.passwords')}>
      <Rows>
        <Row
          bare
          icon="lock"
          name={t('passwords.label')}
          note={t('passwords.note')}
          go
          onClick={onOpenPasswords}
        />
      </Rows>
    </Section>
  )
}
