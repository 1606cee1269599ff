// How a post of Lens is named, here and in the copies of it that stay on Monad for good.

import { LENS } from '#config/deployment/lens.ts'

import type { LensFeedPost } from './lensFeedFile.ts'

type Authored = Pick<LensFeedPost, 'author'>

export function lensAuthorDisplay({ author }: Authored): { name: string; handle: string } {
  const { address, handle, name } = author
  const shown = handle === null ? `${address.slice(0, 10)}…${address.slice(-6)}` : `@${handle}`
  return { name: name ?? handle ?? shown, handle: shown }
}

/** Its page in a Lens app on the web. */
export const lensPostLink = ({ slug }: Pick<LensFeedPost, 'slug'>): string => `${LENS.web}/posts/${slug}`

/** What a copy says. A changed letter makes it another post: nobody would see any more that they have it already. */
export function keepText(post: Authored & Pick<LensFeedPost, 'text' | 'slug'>): string {
  const { handle, address } = post.author
  const source = `Copied from ${handle === null ? address : `@${handle}`} on Lens (${lensPostLink(post)})`
  return post.text === '' ? source : `${post.text}\n\n${source}`
}
