import type { Fetch } from '#lib/http/serviceFetch.ts'

import type { SourceId, SourcePost } from './SourcePost.ts'

type TextMap = Readonly<Record<string, string>>

/** One linked account; there is at most one for each network. */
export interface LinkedSource {
  readonly source: SourceId
  readonly label: string
  /** Public facts: server, user id, handle. */
  readonly info: TextMap
  /** Tokens and keys. Stored only sealed, and never part of an error. */
  readonly secret: TextMap
}

/** NIP-07: an extension that holds the secret key. Its answers are checked like any outsider's. */
export interface NostrSigner {
  getPublicKey: () => Promise<unknown>
  signEvent: (event: {
    kind: number
    created_at: number
    tags: string[][]
    content: string
  }) => Promise<unknown>
}

export interface SourceEnv {
  readonly fetch: Fetch
  readonly WebSocket?: new (url: string) => WebSocket
  readonly nostrSigner?: NostrSigner
  /** In milliseconds. */
  readonly now: () => number
  /** Hears of new tokens at once: they replace the old ones even when the call that needed them then fails. */
  readonly onRenewed?: (account: LinkedSource) => void
}

export interface SourceField {
  readonly key: string
  /** Shown masked. */
  readonly secret?: true
  readonly optional?: true
}

/** The account with its new secrets, when a call renewed them. */
export interface Renewal {
  readonly account?: LinkedSource
}

export interface SourceTimeline extends Renewal {
  readonly posts: readonly SourcePost[]
  /** The newest id, from which a metered network is read the next time. */
  readonly cursor?: string
}

export interface SourceAdapter {
  readonly id: SourceId
  readonly name: string
  readonly fields: readonly SourceField[]
  /** In code points; 0 for a network that is only read. */
  readonly maxChars: number
  /** Reading costs the person money, so it never happens by itself. */
  readonly metered: boolean
  readonly refreshMs?: number
  readonly canPost?: (env: SourceEnv) => boolean
  readonly link: (fields: TextMap, env: SourceEnv) => Promise<LinkedSource>
  readonly home: (
    account: LinkedSource,
    env: SourceEnv,
    wanted: { max: number; sinceId?: string | undefined },
  ) => Promise<SourceTimeline>
  readonly post?: (account: LinkedSource, text: string, env: SourceEnv) => Promise<Renewal & { link: string }>
}

export const canPostTo = (adapter: SourceAdapter, env: SourceEnv): boolean =>
  adapter.maxChars > 0 && adapter.post !== undefined && (adapter.canPost?.(env) ?? true)

export const nowSeconds = (env: SourceEnv): number => Math.floor(env.now() / 1000)
