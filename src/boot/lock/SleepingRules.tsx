import { useEffect, useState } from 'react'

import { Notice } from '#app/ui/Notice.tsx'

import { useLockT } from './texts.ts'

/** Whoever has a stop hears when it is watched. Another tab may do so, with the wallet open. */
export function SleepingRules() {
  const t = useLockT()
  const [isAny, setAny] = useState(false)
  useEffect(() => {
    import('#orders/rules/allRules.ts')
      .then((file) => file.isAnyWatched())
      .then(setAny)
      .catch(console.error)
  }, [])
  return isAny && <Notice tone="wait">{t('lock.rules')}</Notice>
}
