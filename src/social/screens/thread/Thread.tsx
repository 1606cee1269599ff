import { useEffect, type ReactNode } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { listPostsUnder } from '#social/inscription/readPosts.ts'
import { filterModerated } from '#social/moderation/filterModerated.ts'
import { Composer } from '#social/screens/compose/Composer.tsx'
import { InscribedPostCard } from '#social/screens/post/InscribedPostCard.tsx'
import { usePostList } from '#social/screens/post/usePostList.ts'
import { useNewUnder } from '#social/screens/useNewUnder.ts'
import { useModerationSets } from '#social/store/useModerationSets.ts'

import { useThreadT } from './texts.ts'

/** Older posts read at once where most may be strangers', which nobody sees. */
const AMONG_OTHERS = 100
const ENOUGH_AMONG_OTHERS = 6

export interface ThreadProps {
  /** The post that the thread is about. A thread under a topic has none. */
  parent?: InscribedPost
  /** What its posts hang off: a post's id or a topic. */
  refId: Hex
  /** Without it there is no way back: the thread is part of a screen. */
  onBack?: () => void
  backLabel?: string
  /** Under the way back. */
  header?: ReactNode
  canPost?: boolean
  /** What is written here; a reply by default. */
  postKind?: number
  /** Whose posts are shown. By default everybody's. */
  counts?: (author: Hex) => Promise<boolean>
  /** In place of the composer; "" for nothing. */
  cannotPostNote?: string
  /** While a topic has no posts. */
  emptyNote?: string
  composeHint?: string
}

export function Thread({
  parent,
  refId,
  onBack,
  backLabel,
  header,
  canPost = true,
  postKind,
  counts,
  cannotPostNote,
  emptyNote,
  composeHint,
}: ThreadProps) {
  const t = useThreadT()
  const sets = useModerationSets()
  const list = usePostList({
    readPage: async (limit, cursor) => {
      const page = await listPostsUnder(refId, counts && cursor ? AMONG_OTHERS : limit, cursor)
      if (!counts) return page
      const shows = await Promise.all(page.items.map(({ author }) => counts(author)))
      return { ...page, items: page.items.filter((_, at) => shows[at]) }
    },
    enough: counts ? ENOUGH_AMONG_OTHERS : 0,
  })
  const { reload } = list
  useEffect(reload, [refId, reload])
  useNewUnder([refId], list.refresh)
  const shown = filterModerated(list.items, sets)
  const note = cannotPostNote ?? t('thread.notLive')
  return (
    <div className="z-group">
      {onBack && (
        <div>
          <Button intent="plain" icon="back" className="z-beside__back" onClick={onBack}>
            {backLabel ?? t('thread.backFeed')}
          </Button>
        </div>
      )}
      {header}
      {parent &&
        (filterModerated([parent], sets).length > 0 ? (
          <InscribedPostCard lead item={parent} onChanged={onBack ?? reload} />
        ) : (
          <p className="z-note">{t('thread.hidden')}</p>
        ))}
      {canPost && list.live ? (
        <Composer under={{ ref: refId, kind: postKind }} hint={composeHint} onPosted={reload} />
      ) : (
        list.live !== undefined && note && <p className="z-note">{note}</p>
      )}
      {list.failure && (
        <Notice tone="bad" again={reload}>
          {list.failure}
        </Notice>
      )}
      {!parent && shown.length === 0 && !list.loading && !list.failure && !list.older && (
        <p className="z-note">{emptyNote ?? t('thread.empty')}</p>
      )}
      <div className="z-posts">
        <LongList items={shown} className="z-posts">
          {(item) => <InscribedPostCard key={item.key} item={item} onChanged={reload} />}
        </LongList>
      </div>
      {list.older && (
        <Button intent="ghost" onClick={list.older}>
          {t('thread.older')}
        </Button>
      )}
    </div>
  )
}
