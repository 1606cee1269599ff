import type { InscribedPost } from '#social/inscription/InscribedPost.ts'

/** All in lower case. */
export interface ModerationSets {
  readonly blockedAuthors: ReadonlySet<string>
  readonly hiddenIds: ReadonlySet<string>
  readonly blockedRoots: ReadonlySet<string>
}

/** Every list of posts passes through here before any of them is read. */
export function filterModerated<Post extends InscribedPost>(
  items: readonly Post[],
  { blockedAuthors, hiddenIds, blockedRoots }: ModerationSets,
): Post[] {
  return items.filter(
    ({ retracted, author, id, inscription }) =>
      !retracted &&
      !blockedAuthors.has(author.toLowerCase()) &&
      !hiddenIds.has(id.toLowerCase()) &&
      !blockedRoots.has(inscription.root.toLowerCase()),
  )
}
