import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { postsBy, postsUnder, readPage } from '#social/inscription/readPosts.ts'

const PAGE = 100

/**
 * The author's newest live record of that kind under a topic. The shorter of their two lists is searched to its end:
 * nobody's junk can hide it.
 */
export async function findOwnRecord(
  author: Hex,
  topic: Hex,
  kind: number,
): Promise<InscribedPost | undefined> {
  const lists = [postsUnder(topic), postsBy(author)] as const
  const [filed, written] = await Promise.all(lists.map(async ({ count }) => Number(await count())))
  const [list, length] = (filed ?? 0) <= (written ?? 0) ? [lists[0], filed] : [lists[1], written]
  let cursor = length
  while (cursor !== undefined) {
    const { items, next } = await readPage(list, PAGE, cursor)
    const found = items.find(
      (item) =>
        !item.retracted &&
        item.inscription.kind === kind &&
        item.inscription.ref.toLowerCase() === topic &&
        item.author.toLowerCase() === author.toLowerCase(),
    )
    if (found) return found
    cursor = next
  }
  return undefined
}
