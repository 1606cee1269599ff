/*
 * A fixed warning that some figures couldn't be read.
 */
import { Notice } from '#app/ui/Notice.tsx'

import { useLendT } from './texts.ts'

export function UnreadNotice() {
  const t = useLendT()
  return (
    <Notice tone="wait" icon="warn">
      {t('lend.unread')}
    </Notice>
  )
}
