import { useState } from 'react'

import { iosExposure } from '#app/session/platform/iosExposure.ts'
import { Halo } from '#app/ui/Halo.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'

import { IosWarning } from './IosWarning.tsx'
import { SleepingRules } from './SleepingRules.tsx'
import { useLockT } from './texts.ts'
import { UnlockForm } from './UnlockForm.tsx'

export function LockScreen() {
  const t = useLockT()
  const [exposure] = useState(() => iosExposure())
  const [acknowledged, setAcknowledged] = useState(false)
  return (
    <PageShell centered>
      <Halo size={420} className="z-halo--lock" />
      <header className="z-brand">
        <Logo size={72} />
        <h1 className="z-title">{t('lock.title')}</h1>
      </header>
      {exposure.exposed && !acknowledged ? (
        <IosWarning exposure={exposure} onContinue={() => setAcknowledged(true)} />
      ) : (
        <>
          <SleepingRules />
          <UnlockForm />
        </>
      )}
    </PageShell>
  )
}
