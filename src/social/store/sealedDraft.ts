import { attempt } from '#lib/attempt.ts'
import { seal, unseal } from '#social/sources/accounts/sealedSources.ts'

export interface SealedDraft {
  /** Nothing forgets it. */
  readonly store: (value: unknown) => Promise<void>
  /** What was stored, unchecked. */
  readonly read: () => Promise<unknown>
}

const KEY = 'drafts'

/** What somebody is writing, kept under `key` for as long as the tab lives: over a lock and a reload. */
export function sealedDraft(key: string): SealedDraft {
  let latest: unknown
  let saving: Promise<void> | undefined
  const save = async () => {
    for (let saved: unknown; saved !== latest && latest !== undefined;) {
      saved = latest
      const sealed = await seal(saved, KEY)
      if (sealed && saved === latest) attempt(() => sessionStorage.setItem(key, sealed))
    }
    saving = undefined
  }
  return {
    store: async (value) => {
      latest = value
      if (value === undefined) attempt(() => sessionStorage.removeItem(key))
      else await (saving ??= save())
    },
    read: async () => {
      await saving
      return unseal(attempt(() => sessionStorage.getItem(key)) ?? null, KEY)
    },
  }
}
