import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useFeaturesT } from '#app/guide/features/texts.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSetting } from '#app/ui/useSetting.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { SettingSwitch } from './SettingSwitch.tsx'

const ACCOUNTS = [
  { id: 'pqsend', icon: 'wallet' },
  { id: 'pqeth', icon: 'wallet' },
  { id: 'pqsolana', icon: 'lock' },
  { id: 'pqbtc', icon: 'lock' },
  { id: 'pqtransfer', icon: 'trade' },
] as const

export function PostQuantumSection() {
  const t = useSettingsT()
  const features = useFeaturesT()
  const nameOf = usePanelName()
  const { has, open } = usePanels()
  const [isOn] = useSetting('pqAccountEnabled')
  return (
    <Section title={t('sec.postQuantum')}>
      <Rows>
        <SettingSwitch field="pqAccountEnabled" icon="shield" label={t('pq.label')} note={t('pq.note')} />
        {isOn &&
          ACCOUNTS.filter(({ id }) => has(id)).map(({ id, icon }) => (
            <Row
              key={id}
              bare
              icon={icon}
              name={nameOf(id)}
              note={features(`${id}.sub`)}
              go
              onClick={() => open(id)}
            />
          ))}
      </Rows>
    </Section>
  )
}
