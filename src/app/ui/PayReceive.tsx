import type { ReactNode } from 'react'

import { IconButton } from './IconButton.tsx'
import { usePartsT } from './partTexts.ts'

/** The two sides of a swap, each an `AmountField` or a token picker, and the key that turns them round. */
export function PayReceive({
  pay,
  receive,
  onFlip,
  flipLabel,
}: {
  pay: ReactNode
  receive: ReactNode
  onFlip?: (() => void) | undefined
  flipLabel?: string
}) {
  const t = usePartsT()
  return (
    <div className="z-swap">
      <div className="z-pane">{pay}</div>
      {onFlip && <IconButton icon="flip" label={flipLabel ?? t('flip')} raised onClick={onFlip} />}
      <div className="z-pane">{receive}</div>
    </div>
  )
}
