import { Notice } from '#app/ui/Notice.tsx'
import type { RecipientWarning } from '#send/rules/usePayee.ts'

/** What refuses the recipient stands in the field's own error. */
export function RecipientCheck({ notes }: { notes: readonly RecipientWarning[] }) {
  return notes.map(({ code, tone, text, missing }) => {
    if (missing) return null
    if (tone === 'bad')
      return (
        <Notice key={code} tone="bad">
          {text}
        </Notice>
      )
    return (
      <Notice key={code} icon={code === 'contact' ? 'check' : 'eye'}>
        {text}
      </Notice>
    )
  })
}
