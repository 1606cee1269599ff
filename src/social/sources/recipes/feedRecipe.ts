import { asList, asRecord } from '#lib/asValue.ts'
import { groupBy } from '#lib/groupBy.ts'
import { isSourceId } from '#social/sources/sourceAdapters.ts'
import { newestFirst, type SourceId, type SourcePost } from '#social/sources/SourcePost.ts'

/** A person's own rules for the outside posts in their feed. It is only data: nothing in it can run or fetch anything. */
export interface FeedRecipe {
  readonly name: string
  readonly mix: 'even' | 'newest'
  /** Networks that are left out. */
  readonly skip: readonly SourceId[]
  /** A post with any of these words is hidden. */
  readonly mute: readonly string[]
  /** Unless empty, a post needs one of them. */
  readonly must: readonly string[]
  readonly picturesOnly: boolean
  readonly noReposts: boolean
}

export const DEFAULT_RECIPE: FeedRecipe = {
  name: '',
  mix: 'even',
  skip: [],
  mute: [],
  must: [],
  picturesOnly: false,
  noReposts: false,
}

export const RECIPE_NAME_MAX = 40
const WORD_MAX = 40
const WORDS_MAX = 40
/** How many posts of one network may follow each other while another has some. */
const RUN_MAX = 2
const HIDDEN = /[\p{Cc}\u200b-\u200f\u202a-\u202e\u2066-\u2069]/gu

/** Whatever came, from storage or from a stranger, as a recipe that holds. */
export function normalizeRecipe(value: unknown): FeedRecipe {
  const { name, mix, skip, mute, must, picturesOnly, noReposts } = asRecord(value)
  return {
    name: oneLine(typeof name === 'string' ? name.replace(/[<>]/g, ' ') : '', RECIPE_NAME_MAX),
    mix: mix === 'newest' ? 'newest' : 'even',
    skip: [...new Set(asList(skip).slice(0, 32).filter(isSourceId))],
    mute: wordsOf(asList(mute).slice(0, 2 * WORDS_MAX)),
    must: wordsOf(asList(must).slice(0, 2 * WORDS_MAX)),
    picturesOnly: picturesOnly === true,
    noReposts: noReposts === true,
  }
}

/** The words in a text that separates them by commas or lines. */
export const parseWords = (text: string): readonly string[] => wordsOf(text.split(/[,\n\r，、]/))

/** Whether it hides nothing. */
export const isPlainRecipe = ({ skip, mute, must, picturesOnly, noReposts }: FeedRecipe): boolean =>
  skip.length + mute.length + must.length === 0 && !picturesOnly && !noReposts

/** The posts that the recipe lets through, in its order. */
export function applyRecipe(posts: readonly SourcePost[], recipe: FeedRecipe): SourcePost[] {
  const { mix, skip, mute, must, picturesOnly, noReposts } = recipe
  const kept = posts.filter((post) => {
    if (skip.includes(post.source) || (noReposts && post.repostBy)) return false
    if (picturesOnly && post.images.length === 0 && !post.video) return false
    if (mute.length + must.length === 0) return true
    const { name, handle } = post.author
    const text = `${post.text}\n${name}\n${handle}`.toLowerCase()
    const has = (word: string) => text.includes(word)
    return !mute.some(has) && (must.length === 0 || must.some(has))
  })
  return mix === 'newest' ? newestFirst(kept) : evenMix(kept)
}

/** Newest first, except that a busy network waits while it would fill more than two places in a row. */
export function evenMix(posts: readonly SourcePost[]): SourcePost[] {
  const waiting = [...groupBy(newestFirst(posts), ({ source }) => source).values()]
  const mixed: SourcePost[] = []
  while (waiting.length > 0) {
    const latest = mixed.slice(-RUN_MAX)
    const isFull = ([{ source }]: readonly [SourcePost, ...unknown[]]) =>
      latest.length === RUN_MAX && latest.every((post) => post.source === source)
    const allowed = waiting.filter((group) => !isFull(group))
    const next = (allowed.length > 0 ? allowed : waiting).reduce((best, group) =>
      group[0].at > best[0].at ? group : best,
    )
    mixed.push(next[0])
    next.shift()
    if (next.length === 0) waiting.splice(waiting.indexOf(next), 1)
  }
  return mixed
}

function wordsOf(values: readonly unknown[]): string[] {
  const words = values.map((value) =>
    typeof value === 'string' ? oneLine(value.toLowerCase(), WORD_MAX) : '',
  )
  return [...new Set(words.filter((word) => word !== ''))].slice(0, WORDS_MAX)
}

function oneLine(text: string, max: number): string {
  const line = text.replace(HIDDEN, ' ').replace(/\s+/g, ' ').trim()
  return [...line].slice(0, max).join('').trim()
}
