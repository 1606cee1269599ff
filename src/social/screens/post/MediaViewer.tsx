import { useEffect, useRef, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { MediaCover } from '#app/ui/talk/MediaCover.tsx'
import { MediaGrid } from '#app/ui/talk/MediaGrid.tsx'
import { cleanText } from '#core/social/cleanText.ts'
import type { PostMedia } from '#core/social/post/postBlob.ts'
import { formatBytes } from '#social/format/socialTexts.ts'
import { downloadPost } from '#social/inscription/downloadPost.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'

import { usePostT } from './texts.ts'

interface ShownMedia extends Pick<PostMedia, 'mime' | 'name'> {
  /** Names an object in this page's memory. */
  readonly url: string
}

type Viewing =
  | { is: 'idle' }
  | { is: 'loading'; done: number; total: number }
  | { is: 'ready'; media: readonly ShownMedia[] }
  | { is: 'failed'; why: string }

/** A post's media, which are fetched and checked when the person asks for them. `held` ones wait to be screened. */
export function MediaViewer({ item, held }: { item: InscribedPost; held: boolean }) {
  const t = usePostT()
  const { viewing, load } = useMedia(item)
  const what = [...new Set(item.media.map(({ mime }) => kindOf(mime)))]
    .map((kind) => t(`media.${kind}`))
    .join(t('media.sep'))

  switch (viewing.is) {
    case 'idle':
      if (held) return <MediaCover>{t('media.held', { what })}</MediaCover>
      return (
        <MediaCover note={t('media.loadNote', { size: formatBytes(item.inscription.size) })} onPress={load}>
          {t('media.load', { what })}
        </MediaCover>
      )
    case 'loading': {
      const { done, total } = viewing
      return (
        <MediaCover loading={{ label: t('media.verifying'), percent: (100 * done) / Math.max(1, total) }}>
          {t('media.verifying')} {done}/{total}
        </MediaCover>
      )
    }
    case 'failed':
      return <MediaCover onPress={load}>{t('media.retry', { why: viewing.why })}</MediaCover>
    case 'ready':
      return <Shown media={viewing.media} />
  }
}

function Shown({ media }: { media: readonly ShownMedia[] }) {
  const t = usePostT()
  const pictures = media.filter(({ mime }) => kindOf(mime) === 'image')
  return (
    <>
      <MediaGrid
        openLabel={t('media.open')}
        viewerLabel={t('media.viewer')}
        pictures={pictures.map(({ url, name }) => ({
          url,
          alt: cleanText(name ?? '').replace(/\s+/g, ' ') || t('media.alt'),
        }))}
      />
      {media.map(({ url, mime }) => {
        const kind = kindOf(mime)
        if (kind === 'image') return null
        const player = { src: url, controls: true, preload: 'metadata' } as const
        return kind === 'video' ? (
          <video key={url} {...player} playsInline />
        ) : (
          <audio key={url} {...player} />
        )
      })}
    </>
  )
}

function kindOf(mime: string): 'image' | 'video' | 'audio' {
  if (mime.startsWith('image/')) return 'image'
  return mime.startsWith('video/') ? 'video' : 'audio'
}

function useMedia(item: InscribedPost) {
  const [viewing, setViewing] = useState<Viewing>({ is: 'idle' })
  const end = useRef<AbortController>(undefined)
  const urls = useRef<string[]>([])
  useEffect(
    () => () => {
      end.current?.abort()
      for (const url of urls.current.splice(0)) URL.revokeObjectURL(url)
    },
    [],
  )
  const load = async () => {
    end.current?.abort()
    const { signal } = (end.current = new AbortController())
    const show = (next: Viewing) => {
      if (!signal.aborted) setViewing(next)
    }
    show({ is: 'loading', done: 0, total: item.inscription.chunks })
    try {
      const { media } = await downloadPost(item, {
        signal,
        onProgress: (done, total) => show({ is: 'loading', done, total }),
      })
      if (signal.aborted) return
      const shown = media.map(({ mime, name, bytes }) => {
        const url = URL.createObjectURL(new Blob([bytes as BlobPart], { type: mime }))
        urls.current.push(url)
        return { url, mime, name }
      })
      show({ is: 'ready', media: shown })
    } catch (error) {
      show({ is: 'failed', why: humanizeError(error) })
    }
  }
  return { viewing, load: () => void load() }
}
