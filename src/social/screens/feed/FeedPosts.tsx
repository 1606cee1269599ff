import { Fragment, useEffect, useMemo, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { FeedColumns } from '#app/ui/talk/FeedColumns.tsx'
import { FloatingButton } from '#app/ui/talk/FloatingButton.tsx'
import { GhostPosts } from '#app/ui/talk/GhostPosts.tsx'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { listAllPosts } from '#social/inscription/readPosts.ts'
import { filterModerated } from '#social/moderation/filterModerated.ts'
import { Composer } from '#social/screens/compose/Composer.tsx'
import { InscribedPostCard } from '#social/screens/post/InscribedPostCard.tsx'
import { usePostList } from '#social/screens/post/usePostList.ts'
import { FEED_PARTS, type FeedMode, type FeedRow, useOtherPosts } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { moderationSets, useModerationSets } from '#social/store/useModerationSets.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { mergeRows } from './mergeRows.ts'
import { useFeedT } from './texts.ts'

const FEED_SHOW_STEP = 40
const FEED_ENOUGH = 6

/** The posts of a feed with all that stands around them. */
export function FeedPosts({
  mode,
  covered,
  onOpen,
}: {
  mode: FeedMode
  /** A thread is shown in its place. */
  covered: boolean
  onOpen: (post: InscribedPost) => void
}) {
  const t = useFeedT()
  const common = useCommonT()
  const following = useSocialStore((store) => store.following)
  const sharedState = useSocialStore((store) => store.sharedState)
  const field = useRef<HTMLTextAreaElement>(null)
  const [most, setMost] = useState(FEED_SHOW_STEP)
  const list = usePostList({
    readPage: listAllPosts,
    enough: FEED_ENOUGH,
    counts: (post) =>
      isFeedPost(post, mode, following) &&
      filterModerated([post], moderationSets(useSocialStore.getState())).length > 0,
  })
  const { reload } = list
  // The shared lists come first, or what they hide would flash up.
  const isReady = sharedState !== 'loading'
  const { asked } = useSection()
  useEffect(() => {
    if (isReady) reload()
  }, [isReady, asked, reload])

  const others = useOtherPosts(mode)
  const inscribed = useInscribedRows(list.items, mode, onOpen, reload)
  const rows = others.reduce((merged, other) => mergeRows(merged, other.rows), inscribed)
  const isLoading = list.loading || !isReady || others.some(({ loading }) => loading)
  const parts = (place: 'top' | 'bottom') =>
    FEED_PARTS.map((part, at) => part.place === place && <part.Part key={at} mode={mode} />)
  const followsNobody = mode === 'following' && following.length === 0 && rows.length === 0
  const bold = { b: (words: string) => <b>{words}</b> }
  return (
    <FeedColumns
      beside={
        <>
          {list.live === false && mode === 'foryou' && (
            <Notice icon="info">{renderRichText(t('status.notLive'), bold)}</Notice>
          )}
          {parts('top')}
          {list.live && mode === 'foryou' && (
            <>
              <Composer field={field} onPosted={reload} />
              {!covered && <FloatingButton label={t('feed.write')} field={field} />}
            </>
          )}
        </>
      }
    >
      {followsNobody && !isLoading && (
        <Notice icon="info">
          {renderRichText(t(list.live === false ? 'status.notLive' : 'feed.followingEmpty'), bold)}
        </Notice>
      )}
      {list.failure && (
        <Notice tone="bad">
          {list.failure} <LinkButton onClick={reload}>{common('act.tryAgain')}</LinkButton>
        </Notice>
      )}
      {sharedState === 'stale' && <p className="z-note">{t('feed.listStale')}</p>}
      {sharedState === 'unavailable' && <p className="z-note">{t('feed.listUnavailable')}</p>}
      {others.map(
        ({ note }, at) =>
          note && (
            <p key={at} className="z-note">
              {note}
            </p>
          ),
      )}
      {rows.length === 0 && !isLoading && !list.failure && !list.older && !followsNobody && (
        <p className="z-note">{t(mode === 'foryou' ? 'feed.emptyForYou' : 'feed.emptyFollowing')}</p>
      )}
      <LongList items={rows.slice(0, most)} className="z-posts">
        {({ key, draw }) => <Fragment key={key}>{draw()}</Fragment>}
      </LongList>
      {isLoading &&
        (rows.length > 0 ? (
          <p className="z-note" role="status">
            {t('feed.reading')}
          </p>
        ) : (
          <GhostPosts />
        ))}
      {rows.length > most ? (
        <Button intent="ghost" onClick={() => setMost(most + FEED_SHOW_STEP)}>
          {t('feed.showMore')}
        </Button>
      ) : (
        list.older && (
          <Button intent="ghost" onClick={list.older}>
            {t('feed.older')}
          </Button>
        )
      )}
      {parts('bottom')}
    </FeedColumns>
  )
}

function useInscribedRows(
  items: readonly InscribedPost[],
  mode: FeedMode,
  onOpen: (post: InscribedPost) => void,
  onChanged: () => void,
): readonly FeedRow[] {
  const sets = useModerationSets()
  const following = useSocialStore((store) => store.following)
  return useMemo(
    () =>
      filterModerated(items, sets)
        .filter((post) => isFeedPost(post, mode, following))
        .map((item) => ({
          key: item.key,
          at: item.timestamp,
          draw: () => <InscribedPostCard item={item} onOpen={onOpen} onChanged={onChanged} />,
        })),
    [items, mode, following, sets, onOpen, onChanged],
  )
}

/** Replies, records and what stands in groups hang off something. */
function isFeedPost({ inscription, author }: InscribedPost, mode: FeedMode, following: readonly string[]) {
  if (inscription.ref !== ZERO_REF) return false
  return mode === 'foryou' || following.includes(author.toLowerCase())
}
