import type { PointerEvent, ReactNode } from 'react'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { Tag } from './Tag.tsx'

export interface Tile {
  id: string
  icon: IconName
  /** A coin stands in for the drawing. */
  mark?: ReactNode
  name: string
  note?: string
  /** One word beside the name. */
  tag?: string
  /** The one way in that most people want. */
  lit?: boolean
  /** It can't be used now; its note says why. */
  disabled?: boolean | undefined
  onClick: () => void
}

/** Ways into features, two or more in a row. */
export function Tiles({ label, tiles }: { label: string; tiles: readonly Tile[] }) {
  return (
    <div className="z-tiles" role="group" aria-label={label}>
      {tiles.map(({ id, icon, mark, name, note, tag, lit, disabled, onClick }) => (
        <button
          key={id}
          className={`z-tile ${lit ? 'is-lit' : ''}`}
          type="button"
          disabled={disabled}
          onPointerMove={followWithLight}
          onClick={onClick}
        >
          {mark || (
            <span className="z-mark z-mark--icon">
              <Icon name={icon} />
            </span>
          )}
          <span className="z-name">
            {name} {tag && <Tag>{tag}</Tag>}
          </span>
          {note && <span className="z-note">{note}</span>}
        </button>
      ))}
    </div>
  )
}

function followWithLight({ currentTarget: tile, clientX, clientY }: PointerEvent<HTMLElement>): void {
  const { left, top, width, height } = tile.getBoundingClientRect()
  tile.style.setProperty('--mx', `${((clientX - left) / width) * 100}%`)
  tile.style.setProperty('--my', `${((clientY - top) / height) * 100}%`)
}
