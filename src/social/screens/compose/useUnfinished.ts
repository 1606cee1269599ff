import { useQuery } from '@tanstack/react-query'

import type { Hex } from '#lib/encoding/hex.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { type UnfinishedPost, type WithStored, listUnfinished } from '#social/inscription/unfinishedPosts.ts'
import { noteUnsureCopy } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'

import { isCutOff, isUnderway } from './usePublish.ts'

const LOOK_MS = 2000

interface Unfinished {
  readonly posts: readonly WithStored[]
  /** Another tab uploads one, which may end there or be left to this one, or no node says what is on chain. */
  readonly mayChange: boolean
}

/** Posts of this account whose upload hasn't ended, but for those of another place or tab. Read again after each try. */
export function useUnfinished(busy: boolean): { posts: readonly WithStored[]; refresh: () => void } {
  const { accountId } = useSection().writer
  const { data, refetch } = useQuery({
    queryKey: ['social-unfinished', accountId],
    queryFn: async ({ client, queryKey }): Promise<Unfinished> => {
      const before = client.getQueryData<Unfinished>(queryKey)?.posts ?? []
      const all = await listUnfinished(accountId, ({ copies, author, id, manifest }) => {
        if (copies) noteUnsureCopy(author, id, manifest.text)
      })
      const posts = all.filter(({ id, isRunning }) => !isRunning || isUnderway(id) || isCutOff())
      // One that is finished here stays until its own screen has heard of it.
      const ending = before.filter(({ id }) => isUnderway(id) && !posts.some((one) => one.id === id))
      return {
        posts: [...posts, ...ending],
        mayChange: all.some(({ isRunning, stored }) => isRunning || !stored),
      }
    },
    enabled: !busy,
    refetchInterval: ({ state }) => (state.data?.mayChange ? LOOK_MS : false),
    staleTime: 0,
    gcTime: 0,
  })
  return { posts: data?.posts ?? [], refresh: () => void refetch() }
}

/** Whether the draft of a composer would go on with this post. */
export function isOfDraft(
  { manifest, author, ref }: UnfinishedPost,
  draft: { text: string; files: readonly File[]; ref: Hex | undefined; author: Hex | undefined },
): boolean {
  const { media, text } = manifest
  return (
    text === draft.text.trim() &&
    ref === (draft.ref ?? ZERO_REF) &&
    author.toLowerCase() === draft.author?.toLowerCase() &&
    media.length === draft.files.length &&
    media.every(({ mime, size }, at) => mime === draft.files[at]?.type && size === draft.files[at].size)
  )
}
