export type SourceId = 'bluesky' | 'mastodon' | 'farcaster' | 'nostr' | 'x'

/** An outside post that has passed `sanitizeSourcePost`: the only form that a screen or the cache sees. */
export interface SourcePost {
  readonly source: SourceId
  readonly id: string
  /** Unique across all networks. */
  readonly key: string
  /** Unix seconds; for a repost, of the repost. */
  readonly at: number
  readonly author: {
    readonly id: string
    readonly handle: string
    readonly name: string
    readonly picture: string | null
  }
  readonly text: string
  readonly images: readonly string[]
  readonly video: boolean
  readonly link: string
  readonly stats: { readonly likes: number; readonly replies: number; readonly reposts: number } | null
  readonly repostBy: string | null
  /** False when an image lies outside the network's own hosts: then none may load without a tap. */
  readonly trustedMedia: boolean
}

/** What an adapter picked out of an answer, unchecked. */
export interface RawSourcePost {
  readonly id: unknown
  readonly at: unknown
  readonly author: { id: unknown; handle: unknown; name: unknown; picture?: unknown }
  readonly text: unknown
  readonly images: unknown
  readonly video: unknown
  readonly link: unknown
  readonly stats?: { likes: unknown; replies: unknown; reposts: unknown }
  readonly repostBy?: unknown
}

/** Keeps the first of several posts with the same key. */
export function newestFirst(posts: readonly SourcePost[]): SourcePost[] {
  const byKey = new Map<string, SourcePost>()
  for (const post of posts) if (!byKey.has(post.key)) byKey.set(post.key, post)
  return [...byKey.values()].sort((a, b) => b.at - a.at || (a.key < b.key ? -1 : 1))
}
