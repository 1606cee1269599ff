import { Notice } from '#app/ui/Notice.tsx'
import { UserError } from '#lib/UserError.ts'

import { useBookT } from './texts.ts'

/** The general error rules speak of payments, so a read that fails without a sentence of ours has one of its own. */
export function ReadFailure({ error, again }: { error: unknown; again: () => void }) {
  const t = useBookT()
  if (!error) return null
  return (
    <Notice tone="bad" again={again}>
      {error instanceof UserError ? error.message : t('kuru.err.unreachable')}
    </Notice>
  )
}
