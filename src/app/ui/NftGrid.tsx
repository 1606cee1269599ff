import type { CSSProperties } from 'react'

import { Artwork } from './Artwork.tsx'
import { Ghost } from './Ghost.tsx'
import type { IconName } from './icons.ts'

export interface NftTile {
  id: string
  name: string
  collection?: string | undefined
  network?: string | undefined
  imageUrl?: string | undefined
  /** Stands in for a missing picture. */
  icon?: IconName
}

/** Tiles after this one enter together with it. */
const LAST_STAGGERED = 12

/** Collectibles: the picture is the tile. `dimmed` is for likely spam, `shelf` puts a few in one line, by name only. */
export function NftGrid<Tile extends NftTile>({
  label,
  tiles,
  onOpen,
  dimmed = false,
  shelf = false,
}: {
  label: string
  tiles: readonly Tile[]
  onOpen?: ((tile: Tile) => void) | undefined
  dimmed?: boolean
  shelf?: boolean
}) {
  return (
    <ul
      className={`z-nfts ${dimmed ? 'z-nfts--dimmed' : ''} ${shelf ? 'z-nfts--shelf' : ''}`}
      aria-label={label}
    >
      {tiles.map((tile, at) => {
        const inside = (
          <>
            <Artwork url={tile.imageUrl} icon={tile.icon} />
            <span className="z-name">{tile.name}</span>
            {!shelf && <span className="z-sub">{tile.collection}</span>}
            {!shelf && <small>{tile.network}</small>}
          </>
        )
        return (
          <li key={tile.id} style={{ '--at': Math.min(at, LAST_STAGGERED) } as CSSProperties}>
            {onOpen ? (
              <button type="button" onClick={() => onOpen(tile)}>
                {inside}
              </button>
            ) : (
              inside
            )}
          </li>
        )
      })}
    </ul>
  )
}

/** Tiles on their way. */
export function GhostTiles({ label }: { label: string }) {
  return (
    <div className="z-nfts" role="status" aria-label={label}>
      {[6, 4, 5, 7].map((width) => (
        <div key={width}>
          <span className="z-art" />
          <span className="z-name">
            <Ghost width={width} />
          </span>
        </div>
      ))}
    </div>
  )
}
