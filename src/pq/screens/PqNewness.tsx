import { useState } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'
import { usePqT } from '#pq/texts.ts'

import type { PqTaskProps } from './PqTask.ts'

/** What speaks against a large amount, with the tick that a review asks for. */
export function PqNewness({
  understood,
  setUnderstood,
}: Partial<Pick<PqTaskProps, 'understood' | 'setUnderstood'>>) {
  const t = usePqT()
  // Who has agreed before isn't asked again.
  const [isKnown] = useState(understood === true)
  if (isKnown) return null
  const agree = setUnderstood && {
    text: t('understand'),
    checked: understood === true,
    onChange: setUnderstood,
  }
  return (
    <WarningBox title={t('warnTitle')} agree={agree}>
      {t('warnBody')}
    </WarningBox>
  )
}
