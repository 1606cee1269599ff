import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { toast } from '#app/ui/toast.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { onLocalChange } from '#lib/onLocalChange.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { type Crossposted, useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import {
  type Attempt,
  type Fate,
  type Fates,
  isRecent,
  readAttempts,
  readDraft,
  storeAttempts,
  storeDraft,
  textId,
} from './crosspostMemory.ts'
import { outsideT } from './texts.ts'

interface Draft {
  readonly text: string
  /** Networks that the person doesn't post to. */
  readonly off: readonly SourceId[]
  readonly posting: boolean
  /** Texts that aren't on all of their networks yet, the latest first. */
  readonly attempts: readonly Attempt[]
}

export interface CrosspostStore extends Draft {
  readonly write: (text: string) => void
  /** Switches a network on or off. One that may have the text gets it again only after this. */
  readonly toggle: (source: SourceId) => void
  readonly post: (sources: readonly SourceId[]) => Promise<void>
}

const EMPTY: Draft = { text: '', off: [], posting: false, attempts: [] }
/** By how much a network's clock may be behind. */
const SKEW_MS = 120_000

/** It outlives its screen, a lock and a reload: none of them loses anything or sends anything twice. */
export const useCrosspost = create<CrosspostStore>()((set, get) => {
  /** Counts the wallets that were removed: what one of them began ends with it. */
  let wipes = 0

  const write = (text: string) => {
    set({ text })
    void storeDraft(text)
  }
  const othersThan = ({ id }: Attempt) => get().attempts.filter((one) => one.id !== id)
  const settle = (attempt: Attempt, news: Fates) => {
    const posted = Object.entries(news).filter(([, { is }]) => is === 'posted')
    const names = posted.map(([source]) => sourceAdapter(source).name).join(', ')
    if (names) toast(outsideT('cmp.done', { names }), 'positive', 4000)
    const { text, off } = get()
    const fates: Fates = { ...attempt.fates, ...news }
    const isDone = Object.entries(fates).every(
      ([source, { is }]) => is === 'posted' || off.includes(source as SourceId),
    )
    const others = othersThan(attempt)
    set({ attempts: storeAttempts(isDone ? others : [{ ...attempt, fates }, ...others]) })
    if (isDone && textId(text) === attempt.id) write('')
  }

  onLocalChange(socialKeys.sourcesSent, () => set({ attempts: readAttempts() }))
  onWipe(() => {
    wipes += 1
    set(EMPTY)
    void storeDraft('')
  })
  // A network's own timeline says whether a post has arrived.
  useSourcesStore.subscribe(({ posts }, before) => {
    if (posts === before.posts || get().posting) return
    for (const attempt of get().attempts) {
      const arrived = Object.entries(attempt.fates).filter(
        ([source, { is }]) => is === 'unsure' && isThere(source as SourceId, attempt),
      )
      if (arrived.length > 0)
        settle(attempt, Object.fromEntries(arrived.map(([source]) => [source, { is: 'posted' }])))
    }
  })
  void readDraft().then((text) => text !== '' && get().text === '' && set({ text }))

  return {
    ...EMPTY,
    attempts: readAttempts(),
    write,

    toggle: (source) => {
      const { off } = get()
      const others = off.filter((one) => one !== source)
      const attempt = attemptOf(get())
      if (attempt?.fates[source]?.is === 'unsure') {
        const { [source]: _, ...fates } = attempt.fates
        set({ attempts: storeAttempts([{ ...attempt, fates }, ...othersThan(attempt)]), off: others })
      } else set({ off: off.includes(source) ? others : [...off, source] })
    },

    post: async (sources) => {
      const { text: typed, posting } = get()
      const text = typed.trim()
      if (posting || text === '' || sources.length === 0) return
      const since = wipes
      const attempt = attemptOf(get()) ?? { id: textId(text), beganAt: Date.now(), fates: {} }
      const news: Partial<Record<SourceId, Fate>> = {}
      // The screen learns of it when all have answered.
      const remember = () =>
        storeAttempts([{ ...attempt, fates: { ...attempt.fates, ...news } }, ...othersThan(attempt)])
      const { post, refresh } = useSourcesStore.getState()
      set({ posting: true })
      for (const source of sources) {
        // Written down first: the page may not live to hear the answer.
        news[source] = { is: 'unsure' }
        remember()
        const [result] = await post([source], text)
        if (since !== wipes) return
        if (result) news[source] = fateOf(result)
        remember()
      }
      set({ posting: false })
      settle(attempt, news)
      for (const source of sources)
        if (news[source]?.is !== 'failed' && !sourceAdapter(source).metered) void refresh(source, true)
    },
  }
})

const attemptOf = ({ text, attempts }: Pick<Draft, 'text' | 'attempts'>): Attempt | undefined => {
  const id = attempts.length > 0 && textId(text)
  return attempts.find((one) => one.id === id && isRecent(one))
}

/** What became of the text in the field, as far as it was sent before. */
export const fatesOf = (draft: Pick<Draft, 'text' | 'attempts'>): Fates => attemptOf(draft)?.fates ?? {}

function fateOf(result: Crossposted): Fate {
  if ('link' in result) return { is: 'posted' }
  return result.unsure ? { is: 'unsure' } : { is: 'failed', why: result.why }
}

function isThere(source: SourceId, { id, beganAt }: Attempt): boolean {
  const { accounts, posts } = useSourcesStore.getState()
  const account = accounts.find((one) => one.source === source)
  const own = [account?.label, account?.info['pubkey']]
  return (posts[source] ?? []).some(
    ({ author, ...post }) =>
      post.at * 1000 > beganAt - SKEW_MS &&
      (own.includes(author.handle) || own.includes(author.id)) &&
      textId(post.text) === id,
  )
}
