import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Section } from '#app/ui/Section.tsx'
import { PERSONA_SLOTS, WALLET_PERSONA } from '#core/social/limits.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { usePersonaT } from './texts.ts'

export function PersonaChoice() {
  const t = usePersonaT()
  const { account, writer } = useSection()
  const personaCount = useSocialStore((store) => store.personaCount)
  const { setPersona, showAnotherPersona } = useSocialStore.getState()
  const shown = isWalletPersona(writer.persona) ? 0 : writer.persona
  const offered = Math.min(PERSONA_SLOTS, Math.max(personaCount, shown + 1))
  return (
    <Section title={t('personas.title')}>
      <div className="z-group">
        <p className="z-note">{renderRichText(t('personas.about'), { b: (words) => <b>{words}</b> })}</p>
        <Choices
          label={t('personas.title')}
          choices={[
            ...(account.evmAddress ? [{ id: WALLET_PERSONA, text: t('persona.kindWallet') }] : []),
            ...Array.from({ length: offered }, (_, id) => ({ id, text: t('persona.n', { n: id + 1 }) })),
          ]}
          chosen={writer.persona}
          onChoose={(persona) => setPersona(account.id, persona)}
        />
        {offered < PERSONA_SLOTS && (
          <Button intent="plain" icon="plus" onClick={() => showAnotherPersona(offered)}>
            {t('personas.add')}
          </Button>
        )}
      </div>
    </Section>
  )
}
