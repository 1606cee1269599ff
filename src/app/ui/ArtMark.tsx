import { Artwork } from './Artwork.tsx'
import type { IconName } from './icons.ts'

/** A collectible's picture, small: what its row begins with. */
export function ArtMark({ url, icon }: { url: string | undefined; icon?: IconName | undefined }) {
  return (
    <span className="z-mark z-mark--art">
      <Artwork url={url} icon={icon} />
    </span>
  )
}
