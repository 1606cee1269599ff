import { alchemyChainKeys } from '#app/settings/networks.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'
import { useSetting } from '#app/ui/useSetting.ts'

import { asTyped, SettingField } from './SettingField.tsx'

export function NodeProvidersSection({ open }: SectionProps) {
  const t = useSettingsT()
  const [shown] = useSetting('powerUser')
  if (!shown) return null
  return (
    <Section title={t('sec.rpcProviders')}>
      <Pane>
        <SettingField
          field="alchemyKey"
          keep={asTyped}
          label={t('rpc.alchemyLabel')}
          placeholder={t('rpc.alchemyPlaceholder')}
          note={t('rpc.alchemyNote', { n: alchemyChainKeys().length })}
        />
        <SettingField
          field="heliusKey"
          keep={asTyped}
          label={`${t('rpc.heliusLabel')} · Solana`}
          placeholder={t('rpc.heliusPlaceholder')}
          note={t('rpc.heliusNote')}
        />
        <Row name={t('rpc.customLabel')} note={t('rpc.customNote')} go onClick={() => open('networks')} />
        <p className="z-note">{t('rpc.keysNote')}</p>
      </Pane>
    </Section>
  )
}
