import { SOCIAL_SITE } from '#config/deployment/feeds.ts'
import { attempt } from '#lib/attempt.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isRecord } from '#lib/isRecord.ts'

import { type FeedRecipe, normalizeRecipe } from './feedRecipe.ts'

const VERSION = 1
export const RECIPE_LINK_MAX = 6300
const LINK = /(?:^|[#&?])feed=([\w-]+)/
const CODE = /^[\w-]{4,6000}$/

export const recipeLink = (recipe: FeedRecipe): string => `${SOCIAL_SITE}/#feed=${encodeRecipe(recipe)}`

/** The recipe in a few letters. What is as by default is left out. */
export function encodeRecipe(recipe: FeedRecipe): string {
  const { name, mix, skip, mute, must, picturesOnly, noReposts } = normalizeRecipe(recipe)
  const short = {
    v: VERSION,
    ...(name && { n: name }),
    ...(mix === 'newest' && { x: mix }),
    ...(skip.length > 0 && { s: skip }),
    ...(mute.length > 0 && { m: mute }),
    ...(must.length > 0 && { o: must }),
    ...(picturesOnly && { p: 1 }),
    ...(noReposts && { r: 1 }),
  }
  return bytesToBase64url(utf8ToBytes(JSON.stringify(short)))
}

/** What somebody pasted, a code or a link with one; nothing if it is no recipe. A link is only read, never opened. */
export function decodeRecipe(pasted: string): FeedRecipe | undefined {
  if (pasted.length > RECIPE_LINK_MAX) return undefined
  const text = pasted.trim()
  const code = LINK.exec(text)?.[1] ?? text
  if (!CODE.test(code)) return undefined
  const short = attempt((): unknown => JSON.parse(bytesToUtf8(base64urlToBytes(code))))
  if (!isRecord(short) || short['v'] !== VERSION) return undefined
  return normalizeRecipe({
    name: short['n'],
    mix: short['x'],
    skip: short['s'],
    mute: short['m'],
    must: short['o'],
    picturesOnly: short['p'] === 1,
    noReposts: short['r'] === 1,
  })
}
