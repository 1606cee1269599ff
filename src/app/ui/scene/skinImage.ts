/*
 * Keeps the person's own picture in storage, and its URL in a store that components follow. The
 * load, save and clear functions touch storage only: their caller has to call `set` for the page
 * to change.
 */
import { create } from 'zustand'

import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'

/** A data URL. */
export const useSkinImageStore = create<{ url: string | null; set: (url: string | null) => void }>()(
  (set) => ({ url: null, set: (url) => set({ url }) }),
)

/** Nothing when there is no picture, or none that can be read. */
export async function loadSkinImage(): Promise<string | undefined> {
  // A failed read counts as no picture. Saving and clearing let their failures through to the
  // caller.
  const stored = await kvStore.get(appKeys.skinImage).catch(() => undefined)
  return typeof stored === 'string' && stored.startsWith('data:image/') ? stored : undefined
}

export async function saveSkinImage(dataUrl: string): Promise<void> {
  await kvStore.set(appKeys.skinImage, dataUrl)
}

export async function clearSkinImage(): Promise<void> {
  await kvStore.del(appKeys.skinImage)
}
