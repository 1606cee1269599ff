import { useCommonT } from '#app/i18n/common.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'

/** What didn't work, and another try. */
export function TryAgain({ text, onClick }: { text: string; onClick: () => void }) {
  const common = useCommonT()
  return (
    <Notice tone="wait">
      {text} <LinkButton onClick={onClick}>{common('act.retry')}</LinkButton>
    </Notice>
  )
}
