import { useEffect, useMemo } from 'react'

import { poll } from '#lib/poll.ts'
import { applyRecipe } from '#social/sources/recipes/feedRecipe.ts'
import { useFeedRecipeStore } from '#social/sources/recipes/useFeedRecipeStore.ts'
import type { SourcePost } from '#social/sources/SourcePost.ts'

import { useSourcesStore, visibleSourcePosts } from './useSourcesStore.ts'

const TICK_MS = 150_000

/** The posts of the linked networks under the person's rules, read anew while `enabled`. */
export function useSourcePosts(enabled = true): readonly SourcePost[] {
  const accounts = useSourcesStore((store) => store.accounts)
  const posts = useSourcesStore((store) => store.posts)
  const off = useSourcesStore((store) => store.off)
  const hidden = useSourcesStore((store) => store.hidden)
  const recipe = useFeedRecipeStore((store) => store.recipe)
  useEffect(() => {
    if (!enabled) return undefined
    const { load, refreshAll } = useSourcesStore.getState()
    const round = async () => {
      await load()
      // A slow network doesn't keep the others waiting for the next round.
      void refreshAll()
    }
    return poll(round, { everyMs: TICK_MS, paused: () => document.hidden })
  }, [enabled])
  return useMemo(
    () => (enabled ? applyRecipe(visibleSourcePosts({ accounts, posts, off, hidden }), recipe) : []),
    [enabled, accounts, posts, off, hidden, recipe],
  )
}
