/*
 * Draws one attached file as a row: icon, name and size, then the button that takes it off and,
 * last, an optional note. It keeps no state of its own; without remove there is no button.
 */
import './write.css'

import type { ReactNode } from 'react'

import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'

export function AttachedFile({
  name,
  size,
  note,
  remove,
}: {
  name: string
  size: ReactNode
  /** With a `LinkButton` for another version of it. */
  note?: ReactNode
  /** Absent while it is being posted. */
  remove?: { label: string; onRemove: () => void } | undefined
}) {
  return (
    <div className="z-file">
      <Icon name="image" />
      <p>
        <b className="z-name">{name}</b>
        <span className="z-note">{size}</span>
      </p>
      {remove && <IconButton icon="close" label={remove.label} onClick={remove.onRemove} />}
      {note && <div className="z-note">{note}</div>}
    </div>
  )
}
