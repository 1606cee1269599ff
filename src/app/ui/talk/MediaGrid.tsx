import './media.css'

import { useState } from 'react'

import { Icon } from '#app/ui/Icon.tsx'
import { OutsideImage } from '#app/ui/OutsideImage.tsx'

import { type Picture, PictureViewer } from './PictureViewer.tsx'

/** In places that are fixed before the pictures load. A press shows one over the whole screen. */
export function MediaGrid({
  pictures,
  openLabel,
  viewerLabel,
}: {
  pictures: readonly Picture[]
  openLabel: string
  viewerLabel: string
}) {
  const [open, setOpen] = useState<number>()
  if (pictures.length === 0) return null
  return (
    <>
      <div className="z-pictures">
        {pictures.map(({ url, alt }, at) => (
          <button
            key={at}
            type="button"
            aria-label={openLabel}
            aria-description={alt}
            onClick={() => setOpen(at)}
          >
            <Icon name="image" />
            <OutsideImage url={url} alt={alt} />
          </button>
        ))}
      </div>
      {open !== undefined && (
        <PictureViewer
          label={viewerLabel}
          pictures={pictures}
          first={open}
          onClose={() => setOpen(undefined)}
        />
      )}
    </>
  )
}
