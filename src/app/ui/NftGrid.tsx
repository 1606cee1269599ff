import { Artwork } from './Artwork.tsx'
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

/** Collectibles: the picture is the tile. `dimmed` is for likely spam. */
export function NftGrid<Tile extends NftTile>({
  label,
  tiles,
  onOpen,
  dimmed = false,
}: {
  label: string
  tiles: readonly Tile[]
  onOpen?: ((tile: Tile) => void) | undefined
  dimmed?: boolean
}) {
  return (
    <ul className={`z-nfts ${dimmed ? 'z-nfts--dimmed' : ''}`} aria-label={label}>
      {tiles.map((tile) => {
        const inside = (
          <>
            <Artwork url={tile.imageUrl} icon={tile.icon} />
            <span className="z-name">{tile.name}</span>
            <span className="z-sub">{tile.collection}</span>
            <small>{tile.network}</small>
          </>
        )
        return (
          <li key={tile.id}>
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
