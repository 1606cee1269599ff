/*
 * Keeps one controller for as long as the screens are mounted and turns its state into a spinner
 * while loading, the shell once unlocked, and the locked side otherwise. State goes down through
 * KovraContext, and the screens act by calling the controller. The way out runs through close,
 * which picks a question for a running import, a half-made setup, typed text or an unfinished
 * write, and calls onClose directly when none of these applies. The stopping, waiting and
 * abandoning flags are reset during render once the thing they ask about is over.
 */
import './kovra.css'

import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { StepBack } from '#app/ui/StepBack.tsx'
import { keepScreenOn } from '#lib/keepScreenOn.ts'
import type { KovraOptions } from '#passwords/session/Device.ts'
import { KovraController } from '#passwords/session/KovraController.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'
import { useUpdateCheck } from '#passwords/session/updates/useUpdateCheck.ts'

import { LockedSide } from './access/LockedSide.tsx'
import { LeaveQuestion } from './items/LeaveQuestion.tsx'
import { keptCopy, textToKeep } from './items/openEditor.ts'
import { KovraContext } from './KovraContext.ts'
import { Question } from './parts/Question.tsx'
import { Spinner } from './parts/Spinner.tsx'
import { HostBanners } from './shell/HostBanners.tsx'
import { SelfPayDialog } from './shell/SelfPayDialog.tsx'
import { UnlockedShell } from './shell/UnlockedShell.tsx'
import { VaultControls } from './shell/VaultControls.tsx'
import { useKovraT } from './texts.ts'

/** Kovra's screens on any host. When they go away, the vault locks. */
export function KovraApp({
  platform,
  options,
  bar,
  onClose,
  onUpdate,
}: {
  platform: KovraPlatform
  options?: KovraOptions
  /** The host's top bar, with a way out that asks before typed text is lost, and the controls of an open vault. */
  bar: (onClose: () => void, actions?: ReactNode) => ReactNode
  onClose: () => void
  /** Reloads into a newer build that is ready. */
  onUpdate?: () => void
}) {
  const t = useKovraT()
  // Built on the first render only: a later change of platform or options does not replace the
  // controller, while the update check gets the current ones.
  const [controller] = useState(() => new KovraController(platform, options))
  const state = useSyncExternalStore(controller.subscribe, controller.getState)
  const updates = useUpdateCheck(platform, options?.fetchFn)
  useEffect(() => {
    void controller.start()
    return () => controller.stop()
  }, [controller])

  const { phase, selfPay, importing, saving, changingMembers, draft } = state
  // With text typed and one save running, leave sets 'leaving' and the "still saving" question
  // shows. If saving then falls to 0, LeaveQuestion takes its place. If the shell reports that
  // nothing is typed any more, noteTyped sets 'none' and the question goes away.
  const [unsaved, setUnsaved] = useState<'none' | 'typed' | 'leaving'>('none')
  const noteTyped = useCallback((isTyped: boolean) => setUnsaved(isTyped ? 'typed' : 'none'), [])
  const [stopping, setStopping] = useState(false)
  // Without this reset, a later import would start with the stop question already open.
  if (stopping && !importing) setStopping(false)
  // One that a lock has stopped goes on by itself.
  const isSharing = changingMembers > 0 || state.folders.some(({ pending }) => pending?.items)
  const isLong = importing !== null || isSharing
  // A phone that falls asleep locks Kovra, which would stop it.
  useEffect(() => (isLong ? keepScreenOn() : undefined), [isLong])
  // A deletion, or an earlier version that comes back, has nothing typed.
  const [waiting, setWaiting] = useState(false)
  const isWriting = saving > 0 || isSharing
  // The question closes by itself when the last write ends. That does not leave Kovra; the user
  // has to ask again.
  if (waiting && !isWriting) setWaiting(false)
  // Typed text is asked about before unfinished writes, because only the questions for 'leaving'
  // can put it back to 'typed' when the user stays.
  const leave = () => {
    if (unsaved !== 'none') setUnsaved('leaving')
    else if (isWriting) setWaiting(true)
    else onClose()
  }
  // The saved kit looks like the end of the setup, but opens nothing before its last step.
  const isHalfMade = draft?.kitSaved === true
  const [abandoning, setAbandoning] = useState(false)
  if (abandoning && !isHalfMade) setAbandoning(false)
  // An import comes before a half-made setup, and both before leave. The import question's yes
  // button calls leave and not onClose, so text typed meanwhile still gets its own question.
  const close = () => (importing ? setStopping(true) : isHalfMade ? setAbandoning(true) : leave())

  // Runs in the capture phase on the root, so a press or key counts as activity even where a child
  // stops the event.
  const touch = () => controller.touch()
  return (
    <KovraContext value={{ controller, state, platform, updates }}>
      <div className="kovra-root" onPointerDownCapture={touch} onKeyDownCapture={touch}>
        {bar(close, phase === 'unlocked' ? <VaultControls /> : undefined)}
        <HostBanners onUpdate={onUpdate} />
        {isSharing && <StepBack onBack={close} />}
        {phase === 'loading' ? (
          <Spinner label={t('opening')} />
        ) : phase === 'unlocked' ? (
          <UnlockedShell onTyped={noteTyped} onClose={close} />
        ) : (
          <LockedSide />
        )}
        {selfPay && <SelfPayDialog {...selfPay} />}
        {(importing || isHalfMade) && <StepBack onBack={close} />}
        {abandoning && (
          <Question
            title={t('halfMade.title')}
            text={t('halfMade.text')}
            no={t('halfMade.stay')}
            onNo={() => setAbandoning(false)}
            yes={
              <BigButton variant="bad" onClick={onClose}>
                {t('stopImport.leave')}
              </BigButton>
            }
          />
        )}
        {importing && stopping && (
          <Question
            title={t('stopImport.title')}
            text={t('stopImport.text', importing)}
            no={t('stopImport.stay')}
            onNo={() => setStopping(false)}
            yes={
              <BigButton variant="bad" onClick={leave}>
                {t('stopImport.leave')}
              </BigButton>
            }
          />
        )}
        {(waiting || (unsaved === 'leaving' && saving > 0)) && (
          <Question
            title={t(saving > 0 ? 'stillSaving.title' : 'stillSharing.title')}
            text={t(saving > 0 ? 'stillSaving.text' : 'stillSharing.text')}
            no={t('stillSaving.stay')}
            onNo={() => (waiting ? setWaiting(false) : setUnsaved('typed'))}
            yes={
              // What was typed is kept: it is offered again where the save didn't get through.
              <BigButton variant="bad" onClick={onClose}>
                {t('stopImport.leave')}
              </BigButton>
            }
          />
        )}
        {unsaved === 'leaving' && saving === 0 && (
          <LeaveQuestion
            onStay={() => setUnsaved('typed')}
            onKeep={
              controller.isTypedStored()
                ? () => {
                    // Back to 'typed' and not 'none': the text still exists, so a host that keeps
                    // these screens mounted asks again at the next close.
                    setUnsaved('typed')
                    onClose()
                  }
                : undefined
            }
            onLeave={() => {
              setUnsaved('none')
              // Has to come before onClose, which may unmount the screens and so stop the
              // controller that takes the text.
              controller.keepTyped(textToKeep(undefined, keptCopy(controller.typed())))
              onClose()
            }}
          />
        )}
      </div>
    </KovraContext>
  )
}
