import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { hostLacks } from '#config/deployment/backend.ts'
import { usePrivacyHubT } from '#privacy/hub/texts.ts'
import { MoneroKeysReveal } from '#security/secrets/MoneroKeysReveal.tsx'
import { useSettingsT } from '#settings/texts.ts'

import { ServerField } from './SettingField.tsx'

const mono = { m: (text: string) => <span className="z-mono">{text}</span> }

export function MoneroSection() {
  const t = useSettingsT()
  const hub = usePrivacyHubT()
  const hasServer = useSettingsStore((settings) => !hostLacks(settings.moneroLws))
  return (
    <Section title="Monero">
      <Pane>
        <ServerField
          field="moneroLws"
          label={t('monero.lwsLabel')}
          note={hasServer ? renderRichText(t('monero.lwsNote'), mono) : hub('hub.xmr.noServer')}
        />
        <ServerField
          field="moneroNode"
          label={t('monero.nodeLabel')}
          note={renderRichText(t('monero.nodeNote'), mono)}
        />
        <MoneroKeysReveal />
      </Pane>
    </Section>
  )
}
