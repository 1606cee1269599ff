import { useState } from 'react'

import { MediaCover } from '#app/ui/talk/MediaCover.tsx'
import { MediaGrid } from '#app/ui/talk/MediaGrid.tsx'
import { mediaUrl } from '#config/deployment/lens.ts'
import { usePostT } from '#social/screens/post/texts.ts'

import { useLensT } from './texts.ts'

/** Pictures whose host learns who looks: unless `auto`, they load only when somebody asks for them. */
export function LensPictures({ links, auto }: { links: readonly string[]; auto: boolean }) {
  const t = useLensT()
  const post = usePostT()
  const [asked, setAsked] = useState(false)
  const n = links.length
  if (n === 0) return null
  if (!auto && !asked)
    return (
      <MediaCover note={t('lf.showNote')} onPress={() => setAsked(true)}>
        {n === 1 ? t('lf.showPicture') : t('lf.showPictures', { n })}
      </MediaCover>
    )
  return (
    <MediaGrid
      openLabel={post('media.open')}
      viewerLabel={post('media.viewer')}
      pictures={links.map((link) => ({ url: mediaUrl(link), alt: post('media.alt') }))}
    />
  )
}
