import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'

export function DangerSection({ open }: SectionProps) {
  const t = useSettingsT()
  return (
    <section>
      <Rows label={t('title.danger')}>
        <Row id="settings-wipe" bare icon="warn" name={t('danger.remove')} go onClick={() => open('wipe')} />
      </Rows>
    </section>
  )
}
