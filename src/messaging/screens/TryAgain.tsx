import { Notice } from '#app/ui/Notice.tsx'

export const TryAgain = ({ text, onClick }: { text: string; onClick: () => void }) => (
  <Notice tone="wait" again={onClick}>
    {text}
  </Notice>
)
