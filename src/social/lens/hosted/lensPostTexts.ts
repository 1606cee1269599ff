// How a post of Lens is named, here and in the copies of it that stay on Monad for good.

import { LENS } from '#config/deployment/lens.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'

import type { LensFeedPost } from './lensFeedFile.ts'

type Authored = Pick<LensFeedPost, 'author'>

export function lensAuthorDisplay({ author }: Authored): { name: string; handle: string } {
  const [name, handle] = [author.name, author.handle].map((one) => outsideWords(one ?? ''))
  const shown = handle ? `@${handle}` : `${author.address.slice(0, 10)}…${author.address.slice(-6)}`
  return { name: name || handle || shown, handle: shown }
}

/** Its page in a Lens app on the web. */
export const lensPostLink = ({ slug }: Pick<LensFeedPost, 'slug'>): string => `${LENS.web}/posts/${slug}`

/** What a copy says. A changed letter makes it another post: nobody would see any more that they have it already. */
export function keepText(post: Authored & Pick<LensFeedPost, 'text' | 'slug'>): string {
  const { handle, address } = post.author
  const source = `Copied from ${handle === null ? address : `@${handle}`} on Lens (${lensPostLink(post)})`
  return post.text === '' ? source : `${post.text}\n\n${source}`
}
