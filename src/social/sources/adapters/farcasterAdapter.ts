/*
 * Links a Farcaster account by its public name and makes a home timeline for it; there is no
 * posting, and no secret is stored. A reading first collects the follow list, then picks the
 * accounts whose turn it is, and has two readers work through them side by side. Both take from
 * one queue and add to one list of posts, which is sorted and cut to size once they are done.
 */
import { FARCASTER } from '#config/deployment/feeds.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { askProxy, readSourceAnswer } from '#social/sources/askSource.ts'
import { sanitizeTimeline } from '#social/sources/sanitizeSourcePost.ts'
import {
  nowSeconds,
  type LinkedSource,
  type SourceAdapter,
  type SourceEnv,
} from '#social/sources/SourceAdapter.ts'
import { SourceError } from '#social/sources/SourceError.ts'
import { newestFirst, type RawSourcePost, type SourcePost } from '#social/sources/SourcePost.ts'

import { itemsOf, typedName } from './fields.ts'

const name = 'Farcaster'
/**
 * Also applied to names in answers, because they become part of a link. It knows small letters
 * only, which is why typed names are lower-cased first.
 */
const USERNAME = /^[a-z\d][a-z\d.-]{0,40}$/
const HOSTS = { mediaHosts: FARCASTER.media, linkHosts: [FARCASTER.app] }
/**
 * At 50 a page, at most 150 follows are asked for.
 */
const FOLLOW_PAGES = 3
const ACCOUNTS_READ = 16
const HOUR_MS = 3_600_000

/** There is no home timeline to ask for without a key, so one is made of the latest casts of those followed. */
export const farcasterAdapter = {
  id: 'farcaster',
  name,
  fields: [{ key: 'username' }],
  maxChars: 0,
  metered: false,
  refreshMs: 600_000,

  async link(fields, env): Promise<LinkedSource> {
    const username = typedName(fields['username'])
    // The name goes into the query as it is, so this check has to come first.
    if (!USERNAME.test(username)) throw new SourceError('fc.username')
    const { result } = await farcasterGet(env, `v2/user-by-username?username=${username}`).catch(
      (error: unknown) => {
        // A 404 here means that nobody has this name. Other errors go on unchanged.
        throw error instanceof SourceError && error.status === 404 ? new SourceError('fc.noAccount') : error
      },
    )
    const { fid } = asRecord(result['user'])
    if (!isFid(fid)) throw new SourceError('fc.noAccount')
    return { source: 'farcaster', label: `@${username}`, info: { fid: String(fid), username }, secret: {} }
  },

  async home({ info: { fid = '' } }, env, { max }) {
    // The stored number is put into queries unescaped, so anything but 1 to 12 digits, or none at
    // all, asks for the account to be linked again.
    if (!/^\d{1,12}$/.test(fid)) throw new SourceError('relink', { name })
    const unread = thisHoursShare(await farcasterFollowing(env, fid), env.now())
    const posts: SourcePost[] = []
    let tooFast: SourceError | undefined
    const read = async () => {
      // `shift` takes an account off the shared queue with no pause in between, so the two readers
      // don't get the same one. Once either sets `tooFast`, both stop before their next request.
      for (let next = unread.shift(); next !== undefined && !tooFast; next = unread.shift()) {
        try {
          const { result } = await farcasterGet(env, `v2/casts?fid=${next}&limit=8`)
          posts.push(
            ...sanitizeTimeline('farcaster', itemsOf(result['casts']).map(rawPost), HOSTS, nowSeconds(env)),
          )
        } catch (error) {
          // Any other failure costs only this account's casts.
          if (error instanceof SourceError && error.status === 429) tooFast = error
        }
      }
    }
    await Promise.all([read(), read()])
    // Casts that were read before the slowdown are still shown; the error is thrown only when
    // there are none.
    if (tooFast && posts.length === 0) throw tooFast
    return { posts: newestFirst(posts).slice(0, max) }
  },
} satisfies SourceAdapter

export async function farcasterGet(env: SourceEnv, path: string) {
  const answer = await askProxy(env, `/social-fc/${path}`, { timeoutMs: 15_000 })
  const { result, next } = asRecord(await readSourceAnswer(answer, name))
  return { result: asRecord(result), cursor: asText(asRecord(next)['cursor']) }
}

export async function farcasterFollowing(env: SourceEnv, fid: string): Promise<number[]> {
  // Pages may overlap. The set drops repeats and keeps the order, on which the hourly window
  // depends.
  const fids = new Set<number>()
  let after = ''
  for (let page = 0; page < FOLLOW_PAGES; page++) {
    const { result, cursor } = await farcasterGet(env, `v2/following?fid=${fid}&limit=50${after}`)
    for (const user of itemsOf(result['users']).map(asRecord)) if (isFid(user['fid'])) fids.add(user['fid'])
    // An empty or odd cursor ends the list.
    if (!/^[\w=-]{1,600}$/.test(cursor)) break
    after = `&cursor=${encodeURIComponent(cursor)}`
  }
  return [...fids]
}

/**
 * The number must be a real one: the string "99" is refused.
 */
const isFid = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) > 0

/** The window moves on by one account each hour, so that everybody gets a turn. */
function thisHoursShare(follows: readonly number[], now: number): number[] {
  // With 20 follows in hour 5 the window starts at index 5, runs to the end and takes index 0 as
  // its sixteenth. With 16 or fewer it starts at 0 and holds everybody.
  const start = follows.length > ACCOUNTS_READ ? Math.floor(now / HOUR_MS) % follows.length : 0
  return [...follows.slice(start), ...follows.slice(0, start)].slice(0, ACCOUNTS_READ)
}

function rawPost(item: unknown): RawSourcePost | undefined {
  const cast = asRecord(item)
  const { fid, displayName, pfp, username: named } = asRecord(cast['author'])
  const [hash, username] = [asText(cast['hash']), asText(named)]
  if (cast['parentHash'] || cast['parentAuthor']) return undefined
  if (!/^0x[\da-f]{40}$/.test(hash) || !USERNAME.test(username) || !isFid(fid)) return undefined
  const { images, videos } = asRecord(cast['embeds'])
  const count = (of: string) => asRecord(cast[of])['count']
  // Times come in milliseconds. One that isn't a number becomes `NaN`, and that cast is then left
  // out of the timeline.
  return {
    id: hash,
    at: typeof cast['timestamp'] === 'number' ? cast['timestamp'] / 1000 : Number.NaN,
    author: { id: `fid:${fid}`, handle: `@${username}`, name: displayName, picture: asRecord(pfp)['url'] },
    text: cast['text'],
    images: asList(images)
      .map(asRecord)
      .map(({ url, sourceUrl }) => asText(url) || sourceUrl),
    video: asList(videos).length > 0,
    link: `https://${FARCASTER.app}/${username}/${hash.slice(0, 10)}`,
    stats: { likes: count('reactions'), replies: count('replies'), reposts: count('recasts') },
  }
}
