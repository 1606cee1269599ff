/*
 * Decides whether a post's pictures are shown, offered behind a cover or withheld. The order of
 * the checks is the rule: no pictures, then privacy mode, then consent.
 */
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { MediaCover } from '#app/ui/talk/MediaCover.tsx'
import { MediaGrid } from '#app/ui/talk/MediaGrid.tsx'
import { mediaUrl } from '#config/deployment/lens.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { useOutsideT } from './texts.ts'

/** Pictures load by themselves only from the network's own hosts, and only if the person wants that. */
export function SourcePictures({
  images,
  trusted,
}: {
  images: readonly string[]
  /** All of them lie with the network itself. */
  trusted: boolean
}) {
  const t = useOutsideT()
  const autoPictures = useSocialStore((store) => store.autoPictures)
  const isPrivate = useSettingsStore((settings) => settings.privacyMode)
  // One press covers all pictures of this post, for as long as the component stays mounted.
  const [asked, setAsked] = useState(false)
  const n = images.length
  if (n === 0) return null
  // Comes before `asked`, so turning privacy mode on also covers pictures that were already open.
  if (isPrivate) return <MediaCover>{t('src.pic.private')}</MediaCover>
  // Both are needed to skip the question: with `autoPictures` on but `trusted` false, the cover
  // still appears.
  if (!asked && !(autoPictures && trusted)) {
    return (
      <MediaCover note={t('src.pic.note')} onPress={() => setAsked(true)}>
        {n === 1 ? t('src.pic.show') : t('src.pic.showN', { n })}
      </MediaCover>
    )
  }
  return (
    <MediaGrid
      pictures={images.map((url) => ({ url: mediaUrl(url), alt: t('src.pic.alt') }))}
      openLabel={t('src.pic.open')}
      viewerLabel={t('src.pic.alt')}
    />
  )
}
