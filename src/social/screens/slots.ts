// Where markets, editions, calls, Lens and outside feeds hang into the section's screens: one row each. All of it is
// downloaded with the feed, so a row that is seldom drawn loads itself with `lazyScreen`.

import { type ComponentType, type ReactNode, createElement } from 'react'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { hasLens } from '#config/deployment/lens.ts'
import type { PostMedia } from '#core/social/post/postBlob.ts'
import { KIND_CALL } from '#core/social/records/kinds.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { editionsLive } from '#social/editions/readEditions.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { noteUnsureLensCopy, useLensCopy } from '#social/lens/screens/useLensCopy.ts'
import { useLensRows } from '#social/lens/screens/useLensRows.tsx'
import { gliskLive } from '#social/market/readGlisks.ts'

import { useSourceRows } from './outside/useSourceRows.tsx'

/** A row that some hosts can't serve. */
const where = <Row>(isThere: boolean, row: Row): Row[] => (isThere ? [row] : [])

export type FeedMode = 'foryou' | 'following'

// The post card

export interface PostOfferProps {
  item: InscribedPost
  /** The account posts as its author. */
  mine: boolean
}

/** Between a post's media and its actions, such as an edition. Each decides whether it draws anything. */
export const POST_OFFERS: readonly ComponentType<PostOfferProps>[] = [
  lazyScreen(() => import('./sales/PostSales.tsx').then((file) => file.PostSales)),
]

export interface PostBodyProps {
  postId: Hex
  /** As its author wrote it. */
  text: string
}

/** By the kind of inscription: what is drawn instead of its text. */
export const POST_BODIES: ReadonlyMap<number, ComponentType<PostBodyProps>> = new Map([
  [KIND_CALL, lazyScreen(() => import('./calls/CallPostBody.tsx').then((file) => file.CallPostBody))],
])

// The feed

export interface FeedView {
  readonly id: 'market' | 'calls' | 'editions'
  /** Without it the view is always there. A failure is no answer, and hides nothing. */
  readonly isLive?: () => Promise<boolean>
  readonly Screen: ComponentType<{ onOpen: (post: InscribedPost) => void }>
}

/** What "For you" can show instead of its posts, in the order of its tabs. */
export const FEED_VIEWS: readonly FeedView[] = [
  {
    id: 'market',
    isLive: gliskLive,
    Screen: lazyScreen(() => import('./market/MarketList.tsx').then((file) => file.MarketList)),
  },
  ...where<FeedView>(hostHas('/social-calls.json'), {
    id: 'calls',
    Screen: lazyScreen(async () => {
      const { CallsPanel } = await import('./calls/CallsPanel.tsx')
      return () => createElement(CallsPanel)
    }),
  }),
  {
    id: 'editions',
    isLive: editionsLive,
    Screen: lazyScreen(() => import('./editions/EditionsList.tsx').then((file) => file.EditionsList)),
  },
]

/** A post of another origin, as the feed places it. */
export interface FeedRow {
  /** Unique in the whole feed: "lens:" and an id. */
  readonly key: string
  /** Unix seconds. */
  readonly at: number
  readonly draw: () => ReactNode
}

export interface FeedRows {
  /** Without what the person has hidden. Newest first, unless the person's rules say otherwise. */
  readonly rows: readonly FeedRow[]
  readonly loading: boolean
  /** Above the posts: that they are old. */
  readonly note?: string | undefined
}

/** Calls the hook of each other origin. Of the same second the earlier hook's posts come first. */
export const useOtherPosts = (mode: FeedMode): readonly FeedRows[] => [useLensRows(mode), useSourceRows(mode)]

export interface FeedPart {
  /** `top` is over the place to write, `bottom` under all posts. */
  readonly place: 'top' | 'bottom'
  readonly Part: ComponentType<{ mode: FeedMode }>
}

/** What else stands in the feed, such as the linked networks. Each decides in which mode it draws anything. */
export const FEED_PARTS: readonly FeedPart[] = [
  ...where<FeedPart>(hasLens, {
    place: 'top',
    Part: lazyScreen(() => import('#social/lens/screens/LensInvite.tsx').then((file) => file.LensInvite)),
  }),
  {
    place: 'top',
    Part: lazyScreen(() => import('./outside/OutsideFeeds.tsx').then((file) => file.OutsideFeeds)),
  },
  ...where<FeedPart>(hasLens, {
    place: 'bottom',
    Part: lazyScreen(() => import('#social/lens/screens/LensTimeline.tsx').then((file) => file.LensTimeline)),
  }),
]

// The composer, the persona's page and a group

/** A second place for the same post, such as the persona's Lens account. */
export interface CopyTarget {
  /** Beside its tick. */
  readonly label: string
  /** After the post is on chain. Says by itself how it went, and never throws. */
  readonly copy: (text: string, media: readonly PostMedia[], postId: Hex) => Promise<void>
  /** An earlier copy that isn't there, as far as is known, with what can be done about it. */
  readonly missed?: {
    readonly about: string
    readonly retry: () => void
    readonly leave: { readonly text: string; readonly act: () => void }
  }
}

/** A hook; nothing while there is no such place. */
export const useCopyTarget: () => CopyTarget | undefined = useLensCopy

/** The post was found on chain, and its copy was wanted: its author is offered another try. */
export const noteUnsureCopy: (author: Hex, postId: Hex, text: string) => void = noteUnsureLensCopy

export interface PersonaCardProps {
  address: Hex
  /** Its balance has changed. */
  onChanged: () => void
}

/** Under a persona's standing: what it earned, what it can sell, and its other accounts. */
export const PERSONA_CARDS: readonly ComponentType<PersonaCardProps>[] = [
  lazyScreen(() => import('./editions/EditionEarningsCard.tsx').then((file) => file.EditionEarningsCard)),
  lazyScreen(() => import('./market/GliskEarningsCard.tsx').then((file) => file.GliskEarningsCard)),
  lazyScreen(() => import('./market/GliskCopiesCard.tsx').then((file) => file.GliskCopiesCard)),
  ...where(
    hasLens,
    lazyScreen(() => import('#social/lens/screens/LensCard.tsx').then((file) => file.LensCard)),
  ),
]

export interface BrethelViewProps {
  brethel: Brethel
  /** Whom the account posts as belongs to it. */
  isMember: boolean
}

export interface BrethelView {
  readonly id: 'calls' | 'pnl'
  readonly Screen: ComponentType<BrethelViewProps>
}

/** What a group has beside its feed and its members. */
export const BRETHEL_VIEWS: readonly BrethelView[] = [
  {
    id: 'calls',
    Screen: lazyScreen(() => import('./calls/BrethelCalls.tsx').then((file) => file.BrethelCalls)),
  },
  {
    id: 'pnl',
    Screen: lazyScreen(() => import('./pnl/PnlBoardTab.tsx').then((file) => file.PnlBoardTab)),
  },
]
