/*
 * Joins the person's own lists with the operator's two into sets of authors, ids and roots, as
 * lookups for filtering posts.
 */
import { useMemo } from 'react'

import type { ModerationSets } from '#social/moderation/filterModerated.ts'

import { type SocialStore, useSocialStore } from './useSocialStore.ts'

/** What the person and the operator don't want to be seen, for `filterModerated`. */
export function useModerationSets(): ModerationSets {
  const blocked = useSocialStore((state) => state.blocked)
  const hidden = useSocialStore((state) => state.hidden)
  const shared = useSocialStore((state) => state.shared)
  const moderation = useSocialStore((state) => state.moderation)
  // Keeps the same sets while the four inputs are the same objects. Any changed preference makes
  // new arrays in the store, and so new sets.
  return useMemo(
    () => moderationSets({ blocked, hidden, shared, moderation }),
    [blocked, hidden, shared, moderation],
  )
}

export function moderationSets({
  blocked,
  hidden,
  shared,
  moderation,
}: Pick<SocialStore, 'blocked' | 'hidden' | 'shared' | 'moderation'>): ModerationSets {
  // Without a moderation file its part is simply empty.
  return {
    blockedAuthors: new Set([...blocked, ...shared.authors, ...(moderation?.authors ?? [])]),
    hiddenIds: new Set([...hidden, ...shared.ids, ...(moderation?.ids ?? [])]),
    blockedRoots: new Set([...shared.roots, ...(moderation?.roots ?? [])]),
  }
}
