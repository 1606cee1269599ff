import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { UserError } from '#lib/UserError.ts'

import { KeyForm } from './KeyForm.tsx'
import { quillaneFromText } from './quillane.ts'
import { useKeysT } from './texts.ts'

/** Asks for the offline key of a balance. `accept` says whether it is the right one. */
export function QuillaneUnlock({
  accept,
  busy = false,
}: {
  accept: (keys: ConfidentialKeys) => boolean | Promise<boolean>
  busy?: boolean
}) {
  const t = useKeysT()
  const open = async (text: string) => {
    if (!(await accept(quillaneFromText(text)))) throw new UserError(t('keys.wrongQuillane'))
  }
  return (
    <div className="z-stack">
      <p className="z-text">{t('keys.unlockIntro')}</p>
      <KeyForm placeholder="quillane1-…" button={t('keys.open')} busy={busy} open={open} />
    </div>
  )
}
