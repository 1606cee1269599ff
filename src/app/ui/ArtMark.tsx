/*
 * Puts an `Artwork` inside the span that carries the mark classes.
 */
import { Artwork } from './Artwork.tsx'

export function ArtMark({ url }: { url: string | undefined }) {
  return (
    <span className="z-mark z-mark--art">
      <Artwork url={url} />
    </span>
  )
}
