/*
 * A ghost button that copies a text through `useCopy`, which also announces the outcome. Sighted
 * users see the short word, while screen readers get `label`, which can say what is copied.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'

import { useCopy } from './useCopy.ts'

export function CopyButton({
  text,
  label,
  secret = true,
  onCopied,
  children,
}: {
  text: string
  label: string
  secret?: boolean
  onCopied?: (() => void) | undefined
  children?: string
}) {
  const common = useCommonT()
  const copy = useCopy()
  const copyIt = async () => {
    // `useCopy` resolves to false on a failure instead of rejecting, so `onCopied` runs only after
    // a copy that worked.
    if (await (secret ? copy.secret : copy.plain)(text)) onCopied?.()
  }
  return (
    <Button intent="ghost" icon="copy" onClick={() => void copyIt()}>
      <span aria-hidden="true">{children ?? common('act.copy')}</span>
      <span className="z-unseen">{label}</span>
    </Button>
  )
}
