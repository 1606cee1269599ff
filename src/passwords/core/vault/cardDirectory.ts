// Looking cards up on chain. A card bucket is public and can be flooded, so every lookup reads a bounded window of it.

import type { Hex } from '#lib/encoding/hex.ts'
import type { BucketReader } from '#passwords/core/BucketClient.ts'
import { isId } from '#passwords/core/formats.ts'
import { cardBucket } from '#passwords/core/keys/buckets.ts'
import type { VaultCard } from '#passwords/core/keys/card.ts'
import {
  type CardExtension,
  type CardList,
  type CardMatch,
  pinnedCard,
  verifyCardList,
  verifyExtension,
} from '#passwords/core/keys/publishedCard.ts'

export class CardConflictError extends Error {
  override readonly name = 'CardConflictError'
  readonly vaultId: string
  readonly cards: readonly VaultCard[]

  constructor(vaultId: string, cards: readonly VaultCard[]) {
    super(`more than one card claims the vault id ${vaultId}`)
    this.vaultId = vaultId
    this.cards = cards
  }
}

/** In blocks of the bucket. */
const WINDOW = { unmatched: 64, matched: 256 }
const PAGE = 16

/** Without `match` other nodes are asked too: one that leaves a card out would hide that several claim the vault id. */
export async function fetchCards(
  reader: BucketReader,
  vaultId: string,
  match?: CardMatch,
): Promise<CardList> {
  if (!isId(vaultId)) return verifyCardList([], vaultId)
  const bucket = cardBucket(vaultId)
  const window = WINDOW[match ? 'matched' : 'unmatched']
  const others = match ? undefined : reader.others
  const [own, more] = await Promise.all([
    postsWithin(reader, bucket, window),
    others && postsWithin(others, bucket, window).catch(() => undefined),
  ])
  const posts = [...(more?.posts ?? []), ...own.posts]
  return verifyCardList(posts, vaultId, own.truncated || more?.truncated, match)
}

/** All of the bucket's posts, or the oldest and the newest. */
async function postsWithin(reader: BucketReader, bucket: Hex, window: number) {
  const count = await reader.blockCount(bucket)
  if (count <= window) return { posts: await payloads(reader, bucket, 0, count), truncated: false }
  const oldest = await payloads(reader, bucket, 0, window / 2)
  const newest = await payloads(reader, bucket, count - window / 2, count)
  return { posts: [...oldest, ...newest], truncated: true }
}

/** Without a fingerprint it refuses to pick among several cards. */
export async function resolvePublishedCard(
  reader: BucketReader,
  vaultId: string,
  fingerprint?: string,
): Promise<VaultCard | undefined> {
  if (fingerprint) {
    const { posts } = await postsWithin(reader, cardBucket(vaultId), WINDOW.matched)
    return pinnedCard(posts, vaultId, fingerprint)
  }
  const { cards, conflict } = await fetchCards(reader, vaultId)
  return conflict ? undefined : cards[0]
}

export async function fetchExtension(
  reader: BucketReader,
  vaultId: string,
  card: VaultCard,
): Promise<CardExtension | undefined> {
  const bucket = cardBucket(vaultId)
  const count = Math.min(await reader.blockCount(bucket), WINDOW.unmatched)
  for (const post of await payloads(reader, bucket, 0, count)) {
    const extension = verifyExtension(post, card)
    if (extension) return extension
  }
  return undefined
}

async function payloads(reader: BucketReader, bucket: Hex, from: number, to: number): Promise<Uint8Array[]> {
  const found: Uint8Array[] = []
  for (let at = from; at < to; at += PAGE)
    for (const { payload } of await reader.read(bucket, at, Math.min(PAGE, to - at))) found.push(payload)
  return found
}
