/*
 * Fills query clients by hand, turns them into snapshot bytes and reads or merges these again
 * under a fixed clock. The clock is passed in as a number, so every age limit can be tested
 * without timers. Sealing plays no part here: the bytes are plain JSON padded with spaces.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'

import { mergeQueryCacheSnapshot, readQuerySnapshot, snapshotQueryCache } from './querySnapshot.ts'

const NOW = 1_800_000_000_000
const DAY = 86_400_000
const BUILD = 'index-CLpPf15j.js'

function cache(...entries: [family: string, data: unknown, fetchedAt?: number][]): QueryClient {
  const client = new QueryClient({ defaultOptions: { queries: { gcTime: Infinity } } })
  for (const [family, data, updatedAt = NOW] of entries)
    client.setQueryData([family, 'mine'], data, { updatedAt })
  return client
}

/**
 * A missing snapshot becomes empty bytes, on which JSON.parse throws, so a test can't mistake it
 * for a snapshot without entries.
 */
const familiesIn = (plaintext: Uint8Array | undefined) =>
  readQuerySnapshot(plaintext ?? new Uint8Array(), BUILD).map((entry) => (entry as { k: string[] }).k[0])

test('what matters more comes first, and what is old, foreign or can’t be kept stays out', () => {
  // Only two of these five qualify: `swap-quote` is no persisted family, the function makes
  // encoding fail for that entry alone, and 8 days exceed the limit of 7. `portfolio` is put in
  // last but ranks first.
  const client = cache(
    ['nfts', [1]],
    ['swap-quote', 'for nobody'],
    ['activity', { open: () => 1 }],
    ['native-prices', { MON: 2 }, NOW - 8 * DAY],
    ['portfolio', { raw: 5n }, NOW - 6 * DAY],
  )
  expect(familiesIn(snapshotQueryCache(client, BUILD, NOW))).toEqual(['portfolio', 'nfts'])
  expect(snapshotQueryCache(cache(['swap-quote', 1]), BUILD, NOW)).toBeUndefined()
})

test('what finds no room is left out, and something smaller may still fit', () => {
  // Of the 800 bytes, the frame and the first entry take about 620. The second needs over 550 more
  // and is skipped, while the third needs about 50. The limit counts the JSON before padding.
  const client = cache(['portfolio', 'x'.repeat(500)], ['stock-holdings', 'x'.repeat(500)], ['nfts', 'small'])
  expect(familiesIn(snapshotQueryCache(client, BUILD, NOW, 800))).toEqual(['portfolio', 'nfts'])
})

test('the length says only how many blocks of 16 KiB there are', () => {
  const length = (characters: number) =>
    snapshotQueryCache(cache(['portfolio', 'x'.repeat(characters)]), BUILD, NOW)?.length
  // The number of characters that fills the first block to its last byte; one more starts a second
  // block. All of it is ASCII, so string length equals byte length.
  const rest =
    16_384 -
    `{"v":1,"build":"${BUILD}","at":${NOW},"entries":[{"k":["portfolio","mine"],"d":"","t":${NOW}}]}`.length
  expect([length(1), length(rest), length(rest + 1)]).toEqual([16_384, 16_384, 32_768])
})

test('data comes back with its time, unless it is too old, from the future or older than what is there', () => {
  const snapshot = snapshotQueryCache(
    cache(
      ['portfolio', { raw: 5n }, NOW - 6.5 * DAY],
      ['activity', 'older', NOW - 1000],
      ['nfts', 'ahead', NOW + 30_000],
    ),
    BUILD,
    NOW,
  )
  const restoredAt = (now: number) => {
    const client = cache(['activity', 'newer'])
    mergeQueryCacheSnapshot(client, readQuerySnapshot(snapshot ?? new Uint8Array(), BUILD), now)
    return client
  }
  const client = restoredAt(NOW)
  const read = (family: string) => client.getQueryData([family, 'mine'])
  expect([read('portfolio'), read('activity'), read('nfts')]).toEqual([{ raw: 5n }, 'newer', 'ahead'])
  // The merge keeps the time of the fetch, not that of the restore, so a reload doesn't make old
  // data look new.
  expect(client.getQueryState(['portfolio', 'mine'])?.dataUpdatedAt).toBe(NOW - 6.5 * DAY)
  // A day later the portfolio is 7.5 days old, past the limit of 7.
  expect(restoredAt(NOW + DAY).getQueryData(['portfolio', 'mine'])).toBeUndefined()
  // With the clock a minute back, `nfts` lies 90 seconds ahead, and only 60 are allowed.
  expect(restoredAt(NOW - 60_000).getQueryData(['nfts', 'mine'])).toBeUndefined()
})

test('entries of any other form are passed over', () => {
  const client = cache()
  mergeQueryCacheSnapshot(
    client,
    [
      null,
      { k: 'portfolio', d: 1, t: NOW },
      { k: ['portfolio'], t: NOW },
      { k: ['swap-quote'], d: 1, t: NOW },
      { k: ['nfts'], d: 1, t: 'now' },
    ],
    NOW,
  )
  expect(client.getQueryCache().getAll()).toEqual([])
})

test('a snapshot of another build or version is none', () => {
  const snapshot = snapshotQueryCache(cache(['portfolio', 1]), BUILD, NOW) ?? new Uint8Array()
  expect(readQuerySnapshot(snapshot, BUILD)).toHaveLength(1)
  expect(() => readQuerySnapshot(snapshot, 'index-other.js')).toThrow('no snapshot')
  // The build matches here, so only the version can be the reason for the refusal.
  const later = new TextEncoder().encode(`{"v":2,"build":"${BUILD}","entries":[]}`)
  expect(() => readQuerySnapshot(later, BUILD)).toThrow('no snapshot')
})
