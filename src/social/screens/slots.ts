// Where markets, editions, calls, Lens and outside feeds hang into the section's screens: one row each. What stands here
// is downloaded with the feed, so a row that is seldom drawn loads itself with `lazyScreen`. Account, persona and the way
// to buying come from `useSection`.

import type { ComponentType, ReactNode } from 'react'

import type { PostMedia } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'

export type FeedMode = 'foryou' | 'following'

// The post card

export interface PostOfferProps {
  item: InscribedPost
  /** The account posts as its author. */
  mine: boolean
}

/** Between a post's media and its actions, such as an edition. Each decides whether it draws anything. */
export const POST_OFFERS: readonly ComponentType<PostOfferProps>[] = []

export interface PostBodyProps {
  postId: Hex
  /** As its author wrote it. */
  text: string
}

/** By the kind of inscription: what is drawn instead of its text. */
export const POST_BODIES: ReadonlyMap<number, ComponentType<PostBodyProps>> = new Map([])

// The feed

export interface FeedView {
  readonly id: 'market' | 'calls' | 'editions'
  /** Without it the view is always there. A failure counts as a no. */
  readonly isLive?: () => Promise<boolean>
  readonly Screen: ComponentType<{ onOpen: (post: InscribedPost) => void }>
}

/** What "For you" can show instead of its posts, in the order of its tabs. */
export const FEED_VIEWS: readonly FeedView[] = []

/** A post of another origin, as the feed places it. */
export interface FeedRow {
  /** Unique in the whole feed: "lens:" and an id. */
  readonly key: string
  /** Unix seconds. */
  readonly at: number
  readonly draw: () => ReactNode
}

export interface FeedRows {
  /** Newest first, without what the person has hidden. */
  readonly rows: readonly FeedRow[]
  readonly loading: boolean
  /** Above the posts: that they are old. */
  readonly note?: string | undefined
}

const NO_OTHERS: readonly FeedRows[] = []

/** Calls the hook of each other origin. Of the same second the earlier hook's posts come first. */
export const useOtherPosts: (mode: FeedMode) => readonly FeedRows[] = () => NO_OTHERS

export interface FeedPart {
  /** `top` is over the place to write, `bottom` under all posts. */
  readonly place: 'top' | 'bottom'
  readonly Part: ComponentType<{ mode: FeedMode }>
}

/** What else stands in the feed, such as the linked networks. Each decides in which mode it draws anything. */
export const FEED_PARTS: readonly FeedPart[] = []

// The composer, the persona's page and a group

/** A second place for the same post, such as the persona's Lens account. */
export interface CopyTarget {
  /** Beside its tick. */
  readonly label: string
  /** After the post is on chain. Says by itself how it went, and never throws. */
  readonly copy: (text: string, media: readonly PostMedia[]) => Promise<void>
}

/** A hook; nothing while there is no such place. */
export const useCopyTarget: () => CopyTarget | undefined = () => undefined

export interface PersonaCardProps {
  address: Hex
  /** Its balance has changed. */
  onChanged: () => void
}

/** Under a persona's standing: what it earned, and its other accounts. */
export const PERSONA_CARDS: readonly ComponentType<PersonaCardProps>[] = []

export interface BrethelView {
  readonly id: 'calls'
  readonly Screen: ComponentType<{ brethel: Brethel; isMember: boolean }>
}

/** What a group shows between its feed and its members. */
export const BRETHEL_VIEWS: readonly BrethelView[] = []

/** How much a group's members traded this week, with 18 decimals; 0n shows nothing. */
export const brethelHeat: (id: Hex) => Promise<bigint> = async () => 0n
