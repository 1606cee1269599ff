import './media.css'

import type { ReactNode } from 'react'

import { Icon } from '#app/ui/Icon.tsx'
import { Progress } from '#app/ui/Progress.tsx'

/** Dots in the place of media that aren't loaded: not asked for yet, on their way, failed, or held back (no `onPress`). */
export function MediaCover({
  children,
  note,
  onPress,
  loading,
}: {
  children: ReactNode
  note?: ReactNode
  onPress?: (() => void) | undefined
  loading?: { label: string; percent: number } | undefined
}) {
  const inside = (
    <span>
      <b>
        <Icon name="image" small />
        <span>{children}</span>
      </b>
      {note && <span className="z-note">{note}</span>}
    </span>
  )
  if (onPress && !loading) {
    return (
      <button className="z-covered" type="button" onClick={onPress}>
        {inside}
      </button>
    )
  }
  return (
    <div className="z-covered">
      {inside}
      {loading && <Progress {...loading} />}
    </div>
  )
}
