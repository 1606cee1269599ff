/*
 * Ends the settings with the version, the update check and the removal of the vault from this
 * device. The update pane appears only where the platform supports updates, and it works on the
 * shared `updates` object, not on state of its own. Removal takes two steps: the button opens a
 * dialog, and the confirm button in it calls the controller. That dialog warns about unsaved
 * typing and withholds the removal while the recovery is not live.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { passwords } from '#config/deployment/passwords.ts'
import { attempt } from '#lib/attempt.ts'
import { keptEditor } from '#passwords/screens/items/openEditor.ts'
import { useItemsT } from '#passwords/screens/items/texts.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import { KOVRA_VERSION } from '#passwords/session/KovraPlatform.ts'
import { saidText } from '#passwords/session/said.ts'

import { useVaultSettingsT } from './texts.ts'

export function AboutSection() {
  const { updates } = useKovra()
  const t = useVaultSettingsT()
  const [removing, setRemoving] = useState(false)
  return (
    <Section title={t('about')}>
      <div className="z-group">
        <p className="z-note">{t('about.text', { version: KOVRA_VERSION })}</p>
        {updates.supported && <UpdateSection />}
        <BigButton variant="bad" onClick={() => setRemoving(true)}>
          {t('remove')}
        </BigButton>
      </div>
      {removing && <RemovalDialog onKeep={() => setRemoving(false)} />}
    </Section>
  )
}

/**
 * The note names the host of the configured web address, and falls back to a fixed word where that
 * address does not parse as a URL. Switching the checks off also hides the button and any result.
 */
function UpdateSection() {
  const { platform, updates } = useKovra()
  const { off, checking, update } = updates
  const t = useVaultSettingsT()
  // Tells "nobody has asked yet" from "asked and found nothing". Without it, the line that there
  // is no update would show before any check was made here.
  const [asked, setAsked] = useState(false)
  // `asked` is set at once, but the line about no update still waits until `checking` is false
  // again.
  const check = () => {
    setAsked(true)
    void updates.checkNow()
  }
  return (
    <Pane>
      <p className="z-note">
        {t('update.note', { host: attempt(() => new URL(passwords.webAddress).host) ?? 'ZELVAR' })}
      </p>
      <Check checked={!off} onChange={(on) => updates.setOff(!on)}>
        {t('update.on')}
      </Check>
      {!off && (
        <div className="kovra-keys">
          <Button intent="ghost" busy={checking} onClick={check}>
            {t(checking ? 'checking' : 'update.check')}
          </Button>
          {update && (
            <Button onClick={() => platform.openUrl(update.url)}>
              {t('update.get', { version: update.version })}
            </Button>
          )}
          {!update && asked && !checking && (
            <p className="z-note" role="status">
              {t('update.none')}
            </p>
          )}
        </div>
      )}
    </Pane>
  )
}

/**
 * Asks before the device forgets the vault. The confirm button stays disabled until
 * `recoveryLive`, since the recovery is the way back in once this device has nothing left.
 */
function RemovalDialog({ onKeep }: { onKeep: () => void }) {
  const { controller, state } = useKovra()
  const t = useVaultSettingsT()
  const shared = useKovraT()
  const items = useItemsT()
  // Whatever is still being typed in an editor, or undefined. `keptEditor` then decides which of
  // two warnings is shown about it.
  const unsaved = controller.typed()
  // The words for what the person needs to recover, put into the text below. A mode other than
  // `wallet`, an unset one included, is worded as the phrase.
  const part = saidText({ code: state.recoveryMode === 'wallet' ? 'yourWallet' : 'yourPhrase' })
  // The removal locks first, which takes this dialog away: a failure needs a toast.
  const remove = () =>
    void controller.forgetDevice().catch((error: unknown) => announce(kovraErrorText(error), 'alert'))
  return (
    <Question
      title={t('remove.title')}
      text={t(state.unlockMethod === 'passkey' ? 'remove.text.passkey' : 'remove.text', { part })}
      no={shared('keepIt')}
      onNo={onKeep}
      yes={
        <ConfirmButton about={[]} variant="bad" disabled={!state.recoveryLive} onClick={remove}>
          {t('remove.do')}
        </ConfirmButton>
      }
    >
      {unsaved !== undefined && <Notice tone="bad">{items(keptEditor(unsaved) ? 'aside' : 'copied')}</Notice>}
      {!state.recoveryLive && (
        <Banner kind="bad" title={t('remove.notLive')}>
          {t('remove.notLive.text')}
        </Banner>
      )}
    </Question>
  )
}
