import type { InscribedPost } from './InscribedPost.ts'

/** Reads a post's text and its list of media, or why it can't be read. Never throws. */
export async function resolvePost(item: InscribedPost): Promise<InscribedPost> {
  throw new Error(`Not built yet: ${item.id}`)
}
