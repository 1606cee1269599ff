import { useCallback, useEffect, useState } from 'react'

import type { AutofillStatus, KovraAutofillBridge } from '#app/session/platform/kovraAutofill.ts'
import { Button } from '#app/ui/Button.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'

import { SettingsSection } from './SettingsSection.tsx'
import { Status } from './Status.tsx'
import { useVaultSettingsT } from './texts.ts'

export function AutofillSection({ android }: { android: KovraAutofillBridge }) {
  const t = useVaultSettingsT()
  const { busy, error, run } = useTask()
  const [status, setStatus] = useState<AutofillStatus>()
  const ask = useCallback(
    () => android.autofillStatus().then(setStatus, () => setStatus(undefined)),
    [android],
  )
  useEffect(() => {
    // The person comes back from the system's settings.
    const onReturn = () => void (document.hidden || ask())
    void ask()
    document.addEventListener('visibilitychange', onReturn)
    return () => document.removeEventListener('visibilitychange', onReturn)
  }, [ask])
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
