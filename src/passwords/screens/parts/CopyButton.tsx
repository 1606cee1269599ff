import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'

import { useCopy } from './useCopy.ts'

export function CopyButton({
  text,
  label,
  secret = true,
  children,
}: {
  text: string
  label: string
  secret?: boolean
  children?: string
}) {
  const common = useCommonT()
  const copy = useCopy()
  return (
    <Button intent="ghost" icon="copy" onClick={() => void (secret ? copy.secret : copy.plain)(text)}>
      <span aria-hidden="true">{children ?? common('act.copy')}</span>
      <span className="z-unseen">{label}</span>
    </Button>
  )
}
