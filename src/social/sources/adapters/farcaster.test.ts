/*
 * Checks how a Farcaster account is linked and how its home timeline is put together from the
 * casts of those it follows. `following` fakes a follow list of a given length, answers each
 * request for casts from a callback and notes the order in which accounts were asked for. The
 * clock is a parameter there because the hour decides which accounts get read.
 */
import { expect, test } from 'vitest'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'
import { answering, NOW, withStatus } from '#social/sources/testing/answering.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'

import { farcasterAdapter as farcaster, farcasterFollowing } from './farcasterAdapter.ts'

const ACCOUNT: LinkedSource = { source: 'farcaster', label: '', info: { fid: '99' }, secret: {} }
const upTo = (count: number) => Array.from({ length: count }, (_, at) => at + 1)
/**
 * The number pads out to a full hash, so 1 gives "0x1aaa…". A higher number is also a second
 * older, which makes 1 the newest.
 */
const cast = (fid: number, more = {}) => ({
  hash: `0x${String(fid).padEnd(40, 'a')}`,
  author: { fid, username: 'mira' },
  text: String(fid),
  timestamp: NOW - fid * 1000,
  ...more,
})

function following(count: number, castsOf: (fid: number) => unknown[] | Response, now = NOW) {
  const read: number[] = []
  const { env } = answering(({ pathname, searchParams }) => {
    if (pathname.endsWith('following')) return { result: { users: upTo(count).map((fid) => ({ fid })) } }
    const fid = Number(searchParams.get('fid'))
    // Noted before the answer is made, so accounts that fail are counted too.
    read.push(fid)
    const casts = castsOf(fid)
    return casts instanceof Response ? casts : { result: { casts } }
  }, now)
  return { read, home: async (max = 50) => (await farcaster.home(ACCOUNT, env, { max })).posts }
}

test('a bad name, an unknown name and a damaged record each get their own sentence', async () => {
  const { env } = await feedWorld()
  // Unchecked, this name would add a second parameter to the query.
  await expect(farcaster.link({ username: 'a&fid=1' }, env)).rejects.toMatchObject({ code: 'fc.username' })
  await expect(farcaster.link({ username: '@Nobody' }, env)).rejects.toMatchObject({ code: 'fc.noAccount' })
  await expect(farcaster.home({ ...ACCOUNT, info: { fid: '1&' } }, env, { max: 1 })).rejects.toMatchObject({
    code: 'relink',
  })
})

// At hour 5 with 20 follows the start is 5 % 20 = 5: accounts 6 to 20 are fifteen, and account 1
// fills the sixteenth place. Sixteen follows all fit, so the hour plays no part.
test.each([
  [20, [...upTo(20).slice(5), 1]],
  [16, upTo(16)],
])('of %i follows, the sixth hour reads its share', async (count, share) => {
  const { read, home } = following(count, () => [], 5 * 3_600_000)
  await home()
  expect(read).toEqual(share)
})

test.each([
  ['next==', [1, 2, 3]],
  ['a&b', [1]],
])('with the cursor %j the follows are %j', async (cursor, fids) => {
  let page = 0
  // The cursor is there in each answer, so with "next==" only the page limit ends the loop.
  // Account 1 comes again on later pages but counts once, and -1 is no account.
  const { env, asked } = answering(() => ({
    result: { users: [{ fid: 1 }, { fid: ++page }, { fid: -1 }] },
    next: { cursor },
  }))
  expect(await farcasterFollowing(env, '99')).toEqual(fids)
  expect(asked.slice(1).every(({ url }) => url.endsWith('&cursor=next%3D%3D'))).toBe(true)
})

test('one failing account costs only its casts; being told to slow down ends the reading', async () => {
  const statuses: Record<number, number> = { 2: 500, 4: 429 }
  const { read, home } = following(16, (fid) => (statuses[fid] ? withStatus(statuses[fid]) : [cast(fid)]))
  expect((await home(2)).map(({ text }) => text)).toEqual(['1', '3'])
  // The other reader may have a request under way when the 429 arrives, hence a bound and not an
  // exact count.
  expect(read.length).toBeLessThan(7)
  await expect(following(16, () => withStatus(429)).home()).rejects.toMatchObject({ code: 'slow' })
})

// Casts 2 to 4 each break one rule: the name starts with a hyphen, the hash has capitals, the time
// is a string.
test('media are read, and malformed casts left out', async () => {
  const { home } = following(1, () => [
    cast(1, { embeds: { images: [{ sourceUrl: 'https://i.imgur.com/a.png' }], videos: [{}] } }),
    cast(2, { author: { fid: 2, username: '-name' } }),
    cast(3, { hash: `0x${'A'.repeat(40)}` }),
    cast(4, { timestamp: String(NOW) }),
  ])
  expect(await home()).toMatchObject([
    {
      images: ['https://i.imgur.com/a.png'],
      trustedMedia: true,
      video: true,
      link: 'https://farcaster.xyz/mira/0x1aaaaaaa',
    },
  ])
})
