import { useEffect } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { GhostPosts } from '#app/ui/talk/GhostPosts.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { type PostPage, postById } from '#social/inscription/readPosts.ts'
import { whatCanBeRead } from '#social/inscription/whatCanBeRead.ts'
import { filterModerated } from '#social/moderation/filterModerated.ts'
import { InscribedPostCard } from '#social/screens/post/InscribedPostCard.tsx'
import { usePostList } from '#social/screens/post/usePostList.ts'
import { useModerationSets } from '#social/store/useModerationSets.ts'

/** Posts that have something to buy, from a list of the contract that sells it. */
export function SalePosts({
  readPage,
  texts,
  onOpen,
}: {
  readPage: (limit: number, cursor?: number) => Promise<PostPage>
  texts: { empty: string; error: string; older: string }
  onOpen: (post: InscribedPost) => void
}) {
  const common = useCommonT()
  const { items, loading, failure, older, reload } = usePostList({ readPage, enough: 1 })
  useEffect(reload, [reload])
  const shown = filterModerated(items, useModerationSets())
  return (
    <>
      <LongList items={shown} className="z-posts">
        {(item) => <InscribedPostCard key={item.key} item={item} onOpen={onOpen} onChanged={reload} />}
      </LongList>
      {loading && shown.length === 0 && <GhostPosts />}
      {failure && (
        <Notice tone="bad">
          {texts.error} <LinkButton onClick={reload}>{common('act.tryAgain')}</LinkButton>
        </Notice>
      )}
      {!loading && !failure && shown.length === 0 && <p className="z-note">{texts.empty}</p>}
      {older && (
        <Button intent="ghost" onClick={older}>
          {texts.older}
        </Button>
      )}
    </>
  )
}

/** In their order, without those that can't be read or are retracted. */
export async function postsOf(ids: readonly Hex[]): Promise<readonly InscribedPost[]> {
  const posts = await whatCanBeRead(ids.map((id) => postById(id)))
  return posts.filter(({ retracted }) => !retracted)
}
