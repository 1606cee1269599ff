import { NEWS_OUTLETS } from '#config/deployment/feeds.ts'
import { cleanText } from '#core/social/cleanText.ts'
import { isRecord } from '#lib/isRecord.ts'
import { isSafeLink } from '#social/sources/isSafeLink.ts'
import type { HostedFeedFile } from '#social/store/createHostedFeed.ts'

export interface NewsStory {
  /** The id of an outlet. */
  readonly source: string
  readonly url: string
  /** Unix seconds. */
  readonly at: number
  readonly title: string
}

const MOST_LOOKED_AT = 1200
const MOST_KEPT = 600
const MAX_AHEAD_SECONDS = 3600
const MAX_AGE_SECONDS = 3 * 86_400
const TITLE_MIN = 8
const TITLE_MAX = 240
const URL_MAX = 400

/** The stories that are fit to show, newest first. Nothing when it is no such file. `now` in unix seconds. */
export function parseNewsFile(raw: unknown, now: number): HostedFeedFile<NewsStory> | undefined {
  if (!isRecord(raw) || raw['v'] !== 1 || !Array.isArray(raw['items']) || !isTime(raw['updatedAt']))
    return undefined
  const byUrl = new Map<string, NewsStory>()
  for (const item of raw['items'].slice(0, MOST_LOOKED_AT) as unknown[]) {
    const story = storyOf(item, now)
    if (story && !byUrl.has(story.url)) byUrl.set(story.url, story)
    if (byUrl.size === MOST_KEPT) break
  }
  return { updatedAt: raw['updatedAt'], items: [...byUrl.values()].toSorted((a, b) => b.at - a.at) }
}

/** Those of one outlet, or of all, whose title has every word of the query. */
export function searchNews(
  stories: readonly NewsStory[],
  outlet: string | undefined,
  query: string,
): NewsStory[] {
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word !== '')
    .slice(0, 8)
  return stories.filter(({ source, title }) => {
    const text = title.toLowerCase()
    return (outlet === undefined || source === outlet) && words.every((word) => text.includes(word))
  })
}

function storyOf(item: unknown, now: number): NewsStory | undefined {
  if (!isRecord(item)) return undefined
  const { url, title, source, at } = item
  const outlet = NEWS_OUTLETS.find(({ id }) => id === source)
  if (!outlet || !isStoryOf(outlet.host, url)) return undefined
  if (!isTime(at) || at > now + MAX_AHEAD_SECONDS || at < now - MAX_AGE_SECONDS) return undefined
  const headline = cleanTitle(title)
  if (headline.length < TITLE_MIN) return undefined
  return { source: outlet.id, url, at: Math.min(at, now), title: headline }
}

/** A page of the outlet's own site, and not its front page. */
function isStoryOf(host: string, url: unknown): url is string {
  if (!isSafeLink(url) || url.length > URL_MAX) return false
  const { hostname, pathname } = new URL(url)
  return hostname.replace(/^www\./, '') === host && pathname !== '/'
}

function cleanTitle(title: unknown): string {
  if (typeof title !== 'string' || title.length > 4 * TITLE_MAX) return ''
  const line = cleanText(title).replace(/[<>]/g, ' ').replace(/\s+/g, ' ').trim()
  const letters = [...line]
  return letters.length > TITLE_MAX
    ? `${letters
        .slice(0, TITLE_MAX - 1)
        .join('')
        .trimEnd()}…`
    : line
}

const isTime = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) > 0
