import { useEffect, useRef, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { isUserError } from '#lib/UserError.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import type { PostPage } from '#social/inscription/readPosts.ts'

import { postT } from './texts.ts'

const FEED_PAGE = 15
const FEED_PAGES_PER_LOAD = 4

export interface PostListOptions {
  readonly readPage: (limit: number, cursor?: number) => Promise<PostPage>
  /** A load reads on until that many posts count, or four pages. */
  readonly enough: number
  readonly counts?: (post: InscribedPost) => boolean
}

interface PostListState {
  /** Newest first; their texts are read when they are drawn. */
  readonly items: readonly InscribedPost[]
  /** Where older ones begin. */
  readonly next?: number | undefined
  /** Whether anything can be inscribed at all; absent until it is known. */
  readonly live?: boolean
  readonly loading: boolean
  readonly failure?: string | undefined
}

export interface PostList extends PostListState {
  /** From the newest on. What is listed stays until the first page is there. */
  readonly reload: () => void
  /** Puts what is new on top, and leaves the rest as it is. */
  readonly refresh: () => void
  readonly older: (() => void) | undefined
}

/** A list of the contract, page by page. It begins with `reload`. */
export function usePostList(options: PostListOptions): PostList {
  const [state, setState] = useState<PostListState>({ items: [], loading: true })
  const life = useRef<AbortController>(undefined)
  useEffect(() => () => life.current?.abort(), [])

  const load = useLatestCallback(async (cursor?: number) => {
    const isFresh = cursor === undefined
    if (isFresh) {
      life.current?.abort()
      life.current = new AbortController()
    }
    const signal = life.current?.signal
    const change = (next: (now: PostListState) => Partial<PostListState>) => {
      if (!signal?.aborted) setState((now) => ({ ...now, ...next(now) }))
    }
    change(() => ({ loading: true, failure: undefined }))
    try {
      const live = await inscriptionsLive()
      change(() => ({ live, ...(!live && { items: [], next: undefined }) }))
      let from = cursor
      let found = 0
      for (let page = 0; live && page < FEED_PAGES_PER_LOAD && !signal?.aborted; page++) {
        const { items, next } = await options.readPage(FEED_PAGE, from)
        const replaces = isFresh && page === 0
        change((now) => ({ items: replaces ? items : joined(now.items, items), next }))
        found += options.counts ? items.filter(options.counts).length : items.length
        from = next
        if (next === undefined || found >= options.enough) break
      }
    } catch (error) {
      // A contract read that no node answers looks like a refusal of the contract.
      change(() => ({ failure: isUserError(error) ? error.message : postT('post.listFailed') }))
    }
    change(() => ({ loading: false }))
  })
  const refresh = useLatestCallback(async () => {
    const signal = life.current?.signal
    // The next look tries again.
    const { items } = await options.readPage(FEED_PAGE).catch(() => ({ items: [] }))
    if (!signal?.aborted)
      setState((now) => ({ ...now, items: [...unlisted(items, now.items), ...now.items] }))
  })
  const { next, loading } = state
  return {
    ...state,
    reload: useLatestCallback(() => void load()),
    refresh: useLatestCallback(() => void refresh()),
    older: next === undefined || loading ? undefined : () => void load(next),
  }
}

/** Pages that were read while new posts arrived may overlap. */
const joined = (newer: readonly InscribedPost[], older: readonly InscribedPost[]) => [
  ...newer,
  ...unlisted(older, newer),
]

function unlisted(
  items: readonly InscribedPost[],
  listed: readonly InscribedPost[],
): readonly InscribedPost[] {
  const known = new Set(listed.map(({ key }) => key))
  return items.filter(({ key }) => !known.has(key))
}
