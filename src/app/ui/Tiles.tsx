import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { Tag } from './Tag.tsx'

export interface Tile {
  id: string
  icon: IconName
  name: string
  note?: string
  /** One word beside the name. */
  tag?: string
  /** The one way in that most people want. */
  lit?: boolean
  onClick: () => void
}

/** Ways into features, two or more in a row. */
export function Tiles({ label, tiles }: { label: string; tiles: readonly Tile[] }) {
  return (
    <div className="z-tiles" role="group" aria-label={label}>
      {tiles.map(({ id, icon, name, note, tag, lit, onClick }) => (
        <button key={id} className={`z-tile ${lit ? 'is-lit' : ''}`} type="button" onClick={onClick}>
          <span className="z-mark z-mark--icon">
            <Icon name={icon} />
          </span>
          <span className="z-name">
            {name} {tag && <Tag>{tag}</Tag>}
          </span>
          {note && <span className="z-note">{note}</span>}
        </button>
      ))}
    </div>
  )
}
