/*
 * Renders the entry panel for private payments as either a guide or the hub itself, with isGuided
 * choosing between them. The name to pay and a stored flag settle the first choice; after that,
 * the guide's onDone and the link in the lead text switch it. The receiving state feeds both
 * views: its name becomes the guide's handle, and the state as a whole becomes the note on the
 * first row. Which further panels are offered depends on has.
 */
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'
import { PayByName } from '#privacy/stealth/screens/PayByName.tsx'

import { PrivateGuide } from './PrivateGuide.tsx'
import { useMonadHubT } from './texts.ts'
import { type ReceivingState, useReceivingState } from './useReceivingState.ts'

/** Whoever comes for the first time sees how it works, unless they are about to pay. */
export function PrivateMonadPanel({ account, to, person, onClose }: PanelProps<'privatemonad'>) {
  const t = useMonadHubT()
  const title = usePanelName()('privatemonad')
  const { open, has } = usePanels()
  const { state, error } = useReceivingState(account)
  // Evaluated once, on mounting. A visit with a name to pay skips the guide without setting the
  // flag, so a later visit without one still shows it.
  const [isGuided, setGuided] = useState(() => to === undefined && !readLocalFlag(privacyKeys.guide))
  const status = useStatusLine(state, error)
  // Stands below the hooks, since React needs them called in the same order on every render.
  if (isGuided)
    return (
      <Panel label={title} onClose={onClose}>
        <PrivateGuide
          handle={state?.name}
          onDone={() => {
            // The flag keeps the guide from opening by itself next time; setGuided alone would
            // last no longer than this mounted panel.
            writeLocalFlag(privacyKeys.guide, true)
            setGuided(false)
          }}
        />
      </Panel>
    )
  const others = [
    { id: 'confidential', icon: 'eyeOff', name: t('pm.hide.title'), note: t('pm.hide.sub') },
    { id: 'tavrisk', icon: 'key', name: t('pm.key.title'), note: t('pm.key.sub') },
  ] as const
  // If neither panel is available the list is empty, and its Rows are left out altogether.
  const there = others.filter(({ id }) => has(id))
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <p className="z-text">
        {t('pm.lead')} <LinkButton onClick={() => setGuided(true)}>{t('pm.how')}</LinkButton>
      </p>
      <Rows>
        <Row icon="request" name={t('pm.getPaid')} note={status} go onClick={() => open('privatereceive')} />
      </Rows>
      <Section title={t('pm.paySomeone')}>
        <PayByName initial={to} person={person} />
      </Section>
      {there.length > 0 && (
        <Rows>
          {there.map(({ id, ...row }) => (
            <Row key={id} {...row} go onClick={() => open(id, {})} />
          ))}
        </Rows>
      )}
      {has('privacy') && (
        <Footer>
          <BigButton variant="plain" onClick={() => open('privacy', {})}>
            {t('pm.leaving')}
          </BigButton>
        </Footer>
      )}
    </Panel>
  )
}

function useStatusLine(state: ReceivingState | undefined, error: unknown): string {
  const t = useMonadHubT()
  const common = useCommonT()
  // An error counts only while there is no state; a known state is shown even if an error stands
  // beside it.
  if (!state) return error ? humanizeError(error, t('pm.sub.unknown')) : common('common.checking')
  const { is, found: count, name = t('pm.yourName') } = state
  // The setup and off states pick pm.sub.setup and pm.sub.off, so a new state needs a text under
  // its own name.
  if (is !== 'on') return t(`pm.sub.${is}`)
  return count > 0 ? t('pm.sub.onFound', { name, count }) : t('pm.sub.on', { name })
}
