import { Notice } from '#app/ui/Notice.tsx'

/** What didn't work, and another try. */
export const TryAgain = ({ text, onClick }: { text: string; onClick: () => void }) => (
  <Notice tone="wait" again={onClick}>
    {text}
  </Notice>
)
