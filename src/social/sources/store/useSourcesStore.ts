import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { onLocalChange } from '#lib/onLocalChange.ts'
import { randomId } from '#lib/randomId.ts'
import { withLock } from '#lib/withLock.ts'
import {
  forgetSources,
  openSources,
  sealedRecord,
  sealSources,
} from '#social/sources/accounts/sealedSources.ts'
import { validateLinkedSources } from '#social/sources/accounts/validateLinkedSources.ts'
import type { LinkedSource, SourceEnv, SourceTimeline } from '#social/sources/SourceAdapter.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import { sourceEnv } from '#social/sources/sourceEnv.ts'
import {
  mayHaveArrived,
  SourceError,
  sourceErrorInfo,
  type SourceErrorInfo,
} from '#social/sources/SourceError.ts'
import { newestFirst, type SourceId, type SourcePost } from '#social/sources/SourcePost.ts'
import { readLocal, writeLocal } from '#social/store/hostedFiles.ts'

import { type PostsBySource, readCachedPosts } from './readCachedPosts.ts'
import { clampBudget, readMeta, remainingBudget, type SourcesMeta, withUsed } from './sourcesMeta.ts'

const POSTS_KEPT = 120
const POSTS_READ = 50
const REFRESH_MS = 120_000

export interface SourceStatus {
  readonly state: 'idle' | 'loading' | 'error'
  /** When it was last read or tried, in milliseconds. */
  readonly at: number
  /** "budget" when the day's posts of X are read. */
  readonly error?: string
  readonly why?: SourceErrorInfo
}

/** What became of a post on one network. */
export type Crossposted =
  | { readonly source: SourceId; readonly link: string }
  | {
      readonly source: SourceId
      readonly error: string
      readonly why: SourceErrorInfo
      /** The network may have it: posting again could put it there twice. */
      readonly unsure: boolean
    }

interface SourcesState extends SourcesMeta {
  /** The linked accounts are known. */
  readonly ready: boolean
  /** They will be there after a reload, too. */
  readonly kept: boolean
  /** In the order in which they were linked. */
  readonly accounts: readonly LinkedSource[]
  readonly posts: PostsBySource
  readonly status: Readonly<Partial<Record<SourceId, SourceStatus>>>
  /** Keys of the posts hidden since the page was loaded. */
  readonly hidden: readonly string[]
}

export interface SourcesStore extends SourcesState {
  readonly load: () => Promise<void>
  /** Throws the `SourceError` of what is wrong with the fields. */
  readonly link: (source: SourceId, fields: Readonly<Record<string, string>>) => Promise<void>
  readonly unlink: (source: SourceId) => Promise<void>
  readonly setOn: (source: SourceId, on: boolean) => void
  readonly setBudget: (posts: number) => void
  readonly hide: (postKey: string) => void
  /** Without `force` only when it is time, and never what costs money. */
  readonly refresh: (source: SourceId, force?: boolean) => Promise<void>
  readonly refreshAll: () => Promise<void>
  /** One network after the other. A failure stops none of the others. */
  readonly post: (sources: readonly SourceId[], text: string) => Promise<Crossposted[]>
}

/** A link that was made anew is another one, also for the same person. */
const linkOf = ({ info }: LinkedSource) => info['link']

/** The device's linked networks, the same for every account of the wallet and in every tab. */
export function createSourcesStore() {
  return create<SourcesStore>()((set, get) => {
    let loading: Promise<void> | undefined
    /** The sealed record that `accounts` stands for. */
    let seen: string | null | undefined
    /** Counts the wallets that were removed: what one of them began ends with it. */
    let wipes = 0

    const accountOf = (source: SourceId) => get().accounts.find((one) => one.source === source)
    const current = (account: LinkedSource) => get().accounts.find((one) => linkOf(one) === linkOf(account))

    const writeMeta = (change: Partial<SourcesMeta>) => {
      set(change)
      const { budget, used, cursor, off } = get()
      writeLocal(socialKeys.sourcesMeta, { budget, used, cursor, off })
    }
    const storedPosts = () => readCachedPosts(readLocal(socialKeys.sourcesPosts))
    /** Another tab may have stored newer ones of the other networks. */
    const writePosts = (source: SourceId) =>
      writeLocal(socialKeys.sourcesPosts, { ...storedPosts(), [source]: get().posts[source] })
    const setStatus = (source: SourceId, status: SourceStatus) =>
      set({ status: { ...get().status, [source]: status } })

    const followMeta = () => {
      const stored = readLocal(socialKeys.sourcesMeta)
      if (stored) set(readMeta(stored))
    }
    const take = (source: SourceId, { posts, cursor }: SourceTimeline) => {
      const { metered } = sourceAdapter(source)
      const known = metered ? [...(storedPosts()[source] ?? []), ...(get().posts[source] ?? [])] : []
      const newest = newestFirst([...posts, ...known]).slice(0, POSTS_KEPT)
      set({ posts: { ...get().posts, [source]: newest } })
      writePosts(source)
      if (metered && cursor) writeMeta({ cursor: { ...get().cursor, [source]: cursor } })
    }
    /** X bills for what it has read, also if the answer never arrives: so that counts beforehand. */
    const bill = (posts: number) => writeMeta({ used: withUsed(get().used, posts, Date.now()) })

    /** What was read with links that are gone goes with them. */
    const adopt = (accounts: readonly LinkedSource[]) => {
      const isGone = (source: string) => {
        const before = accountOf(source as SourceId)
        return before && !accounts.some((one) => linkOf(one) === linkOf(before))
      }
      const without = <Value extends object>(record: Value) =>
        Object.fromEntries(Object.entries(record).filter(([source]) => !isGone(source))) as Value
      const { posts, status, cursor } = get()
      set({ accounts, posts: without(posts), status: without(status), cursor: without(cursor) })
    }

    /** Takes up what another tab has changed. */
    const follow = async (since = wipes) => {
      while (since === wipes) {
        const record = sealedRecord()
        if (record === seen) return
        const stored = record === null ? [] : await openSources()
        // Something else happened while it was opened.
        if (record !== sealedRecord() || since !== wipes) continue
        seen = record
        // One that can't be opened is no reason to forget what this tab has.
        if (stored !== undefined) adopt(validateLinkedSources(stored))
      }
    }

    const change = (next: (accounts: readonly LinkedSource[]) => readonly LinkedSource[], since = wipes) =>
      withLock(socialKeys.sources, async () => {
        await follow(since)
        const before = get().accounts
        const accounts = next(before)
        const isSame = accounts.length === before.length && accounts.every((one, at) => one === before[at])
        if (isSame || since !== wipes) return
        adopt(accounts)
        const isSealed = accounts.length > 0 && (await sealSources(accounts))
        // An older record would bring back what was unlinked.
        if (!isSealed || since !== wipes) await forgetSources()
        seen = sealedRecord()
        set({ kept: isSealed || accounts.length === 0 })
      })

    /** One call at a time with each link, over all tabs: a renewed session ends the one before it. */
    const withAccount = <Answer>(
      began: LinkedSource,
      call: (account: LinkedSource, env: SourceEnv) => Promise<Answer>,
      since = wipes,
    ): Promise<Answer> =>
      withLock(`${socialKeys.sources} ${linkOf(began)}`, async () => {
        await follow(since)
        const account = current(began)
        if (!account) throw notLinked(began.source)
        let renewal: Promise<void> | undefined
        const onRenewed = (renewed: LinkedSource) => {
          renewal = change(
            (accounts) => accounts.map((one) => (linkOf(one) === linkOf(renewed) ? renewed : one)),
            since,
          )
        }
        try {
          return await call(account, { ...sourceEnv(), onRenewed })
        } finally {
          await renewal
        }
      })

    onLocalChange(socialKeys.sources, () => void (loading && follow()))
    onLocalChange(socialKeys.sourcesMeta, followMeta)
    onWipe(() => {
      wipes += 1
      loading = undefined
      seen = undefined
      set(atFirst(undefined, undefined))
    })

    return {
      ...atFirst(readLocal(socialKeys.sourcesMeta), readLocal(socialKeys.sourcesPosts)),

      load: () => (loading ??= follow().then(() => set({ ready: true }))),

      link: async (source, fields) => {
        const since = wipes
        const { link, metered } = sourceAdapter(source)
        const linked = await link(fields, sourceEnv())
        const account = { ...linked, info: { ...linked.info, link: randomId() } }
        await change((accounts) => [...accounts.filter((one) => one.source !== source), account], since)
        if (since !== wipes) return
        // Whoever links a network wants to see it.
        writeMeta({ off: get().off.filter((one) => one !== source) })
        writePosts(source)
        void get().refresh(source, !metered)
      },

      unlink: async (source) => {
        await change((accounts) => accounts.filter((one) => one.source !== source))
        writeMeta({})
        writePosts(source)
      },

      setOn: (source, on) => {
        const off = get().off.filter((one) => one !== source)
        writeMeta({ off: on ? off : [...off, source] })
      },
      setBudget: (posts) => writeMeta({ budget: clampBudget(posts) }),
      hide: (postKey) => set({ hidden: [...get().hidden, postKey] }),

      refresh: async (source, force = false) => {
        const { metered, refreshMs = REFRESH_MS, home } = sourceAdapter(source)
        const account = accountOf(source)
        const before = get().status[source]
        const at = before?.at ?? 0
        const isTime = force || (!metered && Date.now() - at >= refreshMs)
        if (!account || before?.state === 'loading' || !isTime) return

        const budget = () => (metered ? Math.min(POSTS_READ, remainingBudget(get())) : POSTS_READ)
        const noBudget = { state: 'error', error: 'budget', at } as const
        if (budget() <= 0) return setStatus(source, noBudget)
        setStatus(source, { state: 'loading', at })
        try {
          const status = await withAccount(account, async (now, env): Promise<SourceStatus> => {
            // While this one waited another tab may have read posts, and nobody pays for them twice.
            if (metered) followMeta()
            const max = budget()
            if (max <= 0) return noBudget
            if (metered) bill(max)
            const read = await home(now, env, { max, sinceId: get().cursor[source] }).catch((error) => {
              if (metered && !mayHaveArrived(error)) bill(-max)
              throw error
            })
            if (metered) bill(read.posts.length - max)
            // Unlinked meanwhile, or linked anew: somebody else's posts.
            if (current(account)) take(source, read)
            return { state: 'idle', at: Date.now() }
          })
          if (current(account)) setStatus(source, status)
        } catch (error) {
          const why = sourceErrorInfo(error)
          if (current(account)) setStatus(source, { state: 'error', error: why.message, why, at: Date.now() })
        }
      },

      refreshAll: async () => {
        const { accounts, off, refresh } = get()
        const shown = accounts.filter(({ source }) => !off.includes(source))
        await Promise.all(shown.map(({ source }) => refresh(source)))
      },

      post: async (sources, text) => {
        const results: Crossposted[] = []
        for (const source of sources) {
          try {
            const { post } = sourceAdapter(source)
            const account = accountOf(source)
            if (!account || !post) throw notLinked(source)
            // A device that knows it is offline sends nothing.
            if (globalThis.navigator?.onLine === false) throw new SourceError('silent')
            const { link } = await withAccount(account, (now, env) => post(now, text, env))
            results.push({ source, link })
          } catch (error) {
            const why = sourceErrorInfo(error)
            results.push({ source, error: why.message, why, unsure: mayHaveArrived(error) })
          }
        }
        return results
      },
    }
  })
}

export const useSourcesStore = createSourcesStore()

/** The posts of the linked networks that are switched on, newest first. */
export function visibleSourcePosts({
  accounts,
  posts,
  off,
  hidden,
}: Pick<SourcesState, 'accounts' | 'posts' | 'off' | 'hidden'>): SourcePost[] {
  const shown = accounts.filter(({ source }) => !off.includes(source))
  return newestFirst(
    shown.flatMap(({ source }) => posts[source] ?? []).filter(({ key }) => !hidden.includes(key)),
  )
}

function atFirst(meta: unknown, posts: unknown): SourcesState {
  return {
    ...readMeta(meta),
    ready: false,
    kept: true,
    accounts: [],
    posts: readCachedPosts(posts),
    status: {},
    hidden: [],
  }
}

const notLinked = (source: SourceId) => new SourceError('notLinked', { name: sourceAdapter(source).name })
