/*
 * Offers the ways into the app from a locked or empty start. Creating and recovering are left to
 * the caller through onCreate and onRecover, while the passkey button, shown only where
 * state.passkeysSupported holds, unlocks from here through the controller. A warning banner stands
 * above the choices for as long as state.lockedReason is set.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { BrandMark } from '#passwords/screens/parts/BrandMark.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'

import { useAccessT } from './texts.ts'

export function WelcomeScreen({ onCreate, onRecover }: { onCreate: () => void; onRecover: () => void }) {
  const { controller, state } = useKovra()
  const t = useAccessT()
  // One task belongs to the passkey search. While it is busy the create and recover buttons are
  // disabled too, so neither flow starts in the middle of a search.
  const { busy, error, run } = useTask()
  return (
    <>
      <BrandMark size={64} />
      <Heading text={t('welcome.text')}>ZELVAR Kovra</Heading>
      {state.lockedReason && (
        <Banner kind="warn" title={t('setup.stopped')}>
          {t('setup.stopped.text')}
        </Banner>
      )}
      <ErrorLine error={error} />
      <Footer note={t('welcome.note')}>
        <BigButton disabled={busy} onClick={onCreate}>
          {t('welcome.create')}
        </BigButton>
        <BigButton variant="ghost" disabled={busy} onClick={onRecover}>
          {t('welcome.recover')}
        </BigButton>
        {state.passkeysSupported && (
          <BigButton
            variant="ghost"
            busy={busy}
            onClick={() => run(() => controller.unlockWithExistingPasskey(0))}
          >
            {t(busy ? 'welcome.searching' : 'welcome.passkey')}
          </BigButton>
        )}
      </Footer>
    </>
  )
}
