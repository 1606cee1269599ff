import { create } from 'zustand'

import { onLock, onWipe } from '#app/session/sessionHooks.ts'
import { toast } from '#app/ui/toast.ts'
import { cleanText } from '#core/social/cleanText.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import type { SourceErrorInfo } from '#social/sources/SourceError.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { type Crossposted, useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { outsideT } from './texts.ts'

/** What became of a text on one network. "unsure": it may be there. */
export type Fate =
  | { readonly is: 'posted' | 'unsure' }
  | { readonly is: 'failed'; readonly why: SourceErrorInfo }

export type Fates = Readonly<Partial<Record<SourceId, Fate>>>

interface Attempt {
  readonly text: string
  /** Its first try, in milliseconds. */
  readonly beganAt: number
  readonly fates: Fates
}

interface Draft {
  readonly text: string
  /** Networks that the person doesn't post to. */
  readonly off: readonly SourceId[]
  readonly posting: boolean
  readonly last: Attempt | undefined
}

export interface CrosspostStore extends Draft {
  readonly write: (text: string) => void
  /** Switches a network on or off. One that may have the text gets it again only after this. */
  readonly toggle: (source: SourceId) => void
  readonly post: (sources: readonly SourceId[]) => Promise<void>
}

const EMPTY: Draft = { text: '', off: [], posting: false, last: undefined }
/** By how much a network's clock may be behind. */
const SKEW_MS = 120_000

/** The text that goes to several networks. It outlives its screen: leaving that loses nothing and sends nothing twice. */
export const useCrosspost = create<CrosspostStore>()((set, get) => {
  const settle = (attempt: Attempt, news: Fates) => {
    const posted = Object.entries(news).filter(([, { is }]) => is === 'posted')
    const names = posted.map(([source]) => sourceAdapter(source).name).join(', ')
    if (names) toast(outsideT('cmp.done', { names }), 'positive', 4000)
    const { text, off } = get()
    const fates: Fates = { ...attempt.fates, ...news }
    const isDone = Object.entries(fates).every(
      ([source, { is }]) => is === 'posted' || off.includes(source as SourceId),
    )
    // Whoever writes the same words again tomorrow means another post.
    if (isDone) set({ last: undefined, ...(text.trim() === attempt.text && { text: '' }) })
    else set({ last: { ...attempt, fates } })
  }

  for (const hook of [onLock, onWipe]) hook(() => set(EMPTY))
  // A network's own timeline says whether a post has arrived.
  useSourcesStore.subscribe(({ posts }, before) => {
    const { last } = get()
    if (!last || posts === before.posts) return
    const arrived = Object.entries(last.fates).filter(
      ([source, { is }]) => is === 'unsure' && isThere(source as SourceId, last),
    )
    if (arrived.length > 0)
      settle(last, Object.fromEntries(arrived.map(([source]) => [source, { is: 'posted' }])))
  })

  return {
    ...EMPTY,
    write: (text) => set({ text }),

    toggle: (source) => {
      const { last, off } = get()
      const others = off.filter((one) => one !== source)
      if (last && fatesOf(get())[source]?.is === 'unsure') {
        const { [source]: _, ...fates } = last.fates
        set({ last: { ...last, fates }, off: others })
      } else set({ off: off.includes(source) ? others : [...off, source] })
    },

    post: async (sources) => {
      const { text: typed, posting, last } = get()
      const text = typed.trim()
      if (posting || text === '' || sources.length === 0) return
      const attempt = last?.text === text ? last : { text, beganAt: Date.now(), fates: {} }
      set({ posting: true })
      const { post, refresh } = useSourcesStore.getState()
      const results = await post(sources, text)
      set({ posting: false })
      settle(attempt, Object.fromEntries(results.map((result) => [result.source, fateOf(result)])))
      for (const result of results) {
        const { metered } = sourceAdapter(result.source)
        if (fateOf(result).is !== 'failed' && !metered) void refresh(result.source, true)
      }
    },
  }
})

/** What became of the text in the field, as far as it was sent before. */
export const fatesOf = ({ text, last }: Pick<Draft, 'text' | 'last'>): Fates =>
  last?.text === text.trim() ? last.fates : {}

function fateOf(result: Crossposted): Fate {
  if ('link' in result) return { is: 'posted' }
  return result.unsure ? { is: 'unsure' } : { is: 'failed', why: result.why }
}

function isThere(source: SourceId, { text, beganAt }: Attempt): boolean {
  const { accounts, posts } = useSourcesStore.getState()
  const account = accounts.find((one) => one.source === source)
  const own = [account?.label, account?.info['pubkey']]
  return (posts[source] ?? []).some(
    ({ author, ...post }) =>
      post.text === cleanText(text).trim() &&
      post.at * 1000 > beganAt - SKEW_MS &&
      (own.includes(author.handle) || own.includes(author.id)),
  )
}
