/*
 * Holds the current recipe in memory and mirrors it to local storage. Partial changes and resets
 * run through `replace`, which normalizes, publishes and then writes, while a change reported from
 * storage is normalized and only published.
 */
import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { onLocalChange } from '#lib/onLocalChange.ts'
import { readLocal, writeLocal } from '#social/store/hostedFiles.ts'

import { DEFAULT_RECIPE, type FeedRecipe, normalizeRecipe } from './feedRecipe.ts'

/** The device's one recipe. It leaves the device only in a link that the person copies. */
export interface FeedRecipeStore {
  readonly recipe: FeedRecipe
  /**
   * Merged one level deep: a list in the change takes the place of the old list.
   */
  readonly set: (change: Partial<FeedRecipe>) => void
  readonly replace: (recipe: FeedRecipe) => void
  readonly reset: () => void
}

const KEY = socialKeys.sourcesRecipe

export const useFeedRecipeStore = create<FeedRecipeStore>()((set, get) => {
  const replace = (next: unknown) => {
    const recipe = normalizeRecipe(next)
    set({ recipe })
    writeLocal(KEY, recipe)
  }
  onLocalChange(KEY, () => set({ recipe: normalizeRecipe(readLocal(KEY)) }))
  // Sets the state alone, because `replace` would write the key again during the wipe.
  onWipe(() => set({ recipe: DEFAULT_RECIPE }))
  return {
    recipe: normalizeRecipe(readLocal(KEY)),
    set: (change) => replace({ ...get().recipe, ...change }),
    replace,
    reset: () => replace(DEFAULT_RECIPE),
  }
})
