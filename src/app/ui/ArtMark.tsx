import { Artwork } from './Artwork.tsx'

/** A collectible's picture, small: what its row begins with. */
export function ArtMark({ url }: { url: string | undefined }) {
  return (
    <span className="z-mark z-mark--art">
      <Artwork url={url} />
    </span>
  )
}
