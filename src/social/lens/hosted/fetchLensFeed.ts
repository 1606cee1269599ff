import { socialKeys } from '#config/storageKeys/social.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { fetchHostedFile, readLocal, writeLocal } from '#social/store/hostedFiles.ts'

import { type LensFeedFile, parseLensFeedFile } from './lensFeedFile.ts'

export interface LensFeed {
  readonly feed: LensFeedFile | undefined
  /** "stale": an older copy is shown. "unavailable": there is none. */
  readonly state: 'fresh' | 'stale' | 'unavailable'
}

const AN_HOUR = 3600
const MOST_KEPT = 120

/** The hosted posts, or else the copy of the last visit. Never throws. */
export async function fetchLensFeed(fetch?: Fetch): Promise<LensFeed> {
  const now = Math.floor(Date.now() / 1000)
  const answer = await fetchHostedFile('/social-lens.json', fetch).catch(() => undefined)
  const fetched = parseLensFeedFile(answer, now)
  // Read only now: another tab may have stored a newer one meanwhile.
  const kept = keptFeed(now)
  if (!fetched) return { feed: kept, state: kept ? 'stale' : 'unavailable' }
  const isKeptNewer = kept && kept.updatedAt > fetched.updatedAt && kept.updatedAt <= now + AN_HOUR
  const feed = isKeptNewer ? kept : fetched
  writeLocal(socialKeys.lensFeed, { updatedAt: feed.updatedAt, posts: feed.posts.slice(0, MOST_KEPT) })
  return { feed, state: 'fresh' }
}

function keptFeed(now: number): LensFeedFile | undefined {
  const { updatedAt, posts } = asRecord(readLocal(socialKeys.lensFeed))
  return parseLensFeedFile({ v: 1, updatedAt, items: posts }, now)
}
