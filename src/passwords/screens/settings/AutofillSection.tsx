/*
 * Shows whether the system's autofill uses this app, and opens the system's settings to change it.
 * The status comes from the Android bridge: it is asked for on mount, after the settings call
 * resolves, and whenever the page becomes visible again. Each answer replaces the last one, and
 * may have the controller renew the autofill index.
 */
import { useCallback, useEffect, useState } from 'react'

import type { AutofillStatus, KovraAutofillBridge } from '#app/session/platform/kovraAutofill.ts'
import { Button } from '#app/ui/Button.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'

import { SettingsSection } from './SettingsSection.tsx'
import { Status } from './Status.tsx'
import { useVaultSettingsT } from './texts.ts'

export function AutofillSection({ android }: { android: KovraAutofillBridge }) {
  const t = useVaultSettingsT()
  const { busy, error, run } = useTask()
  const { controller } = useKovra()
  const [status, setStatus] = useState<AutofillStatus>()
  // Kept stable with `useCallback`, because the effect below depends on it: a new function on each
  // draw would ask again and attach the listener anew each time.
  const ask = useCallback(() => {
    const show = (now: AutofillStatus) => {
      setStatus(now)
      // The person has just chosen Kovra, and may try it in another app at once.
      if (now.enabled && !now.hasIndex) controller.renewAutofill()
    }
    // A failed question clears the status, so the neutral text comes back and the settings button
    // goes. It does not reach the error line, which is for failures to open the settings.
    return android.autofillStatus().then(show, () => setStatus(undefined))
  }, [android, controller])
  useEffect(() => {
    // The person comes back from the system's settings.
    const onReturn = () => void (document.hidden || ask())
    void ask()
    document.addEventListener('visibilitychange', onReturn)
    return () => document.removeEventListener('visibilitychange', onReturn)
  }, [ask])
  // Undefined until there is an answer. Missing support wins over `enabled`, so the result is
  // `none` there whatever the other flag says.
  const standing = status && (status.supported ? (status.enabled ? 'on' : 'off') : 'none')
  return (
    <SettingsSection title={t('autofill')} note={t('autofill.note')}>
      <Status tone={standing && (standing === 'on' ? 'good' : 'wait')}>
        {standing ? t(`autofill.${standing}`) : t('checking')}
      </Status>
      {status?.supported && (
        <Button
          intent="ghost"
          busy={busy}
          onClick={() => run(() => android.openAutofillSettings().then(ask))}
        >
          {t('autofill.open')}
        </Button>
      )}
      <ErrorLine error={error} />
    </SettingsSection>
  )
}
