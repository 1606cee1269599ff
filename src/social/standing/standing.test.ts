/*
 * Checks the scoring functions on hand-made entries, then `loadStanding` on records inscribed in a
 * test world. The first part fixes caps, streaks, rank progress and quest windows with plain
 * numbers. The last test goes the whole way: a persona sets a profile, founds two Brethels and
 * inscribes one signed statement in both. The order matters there, since the badge has to be
 * missing before the statement reaches the right Brethel.
 */
import 'fake-indexeddb/auto'

import { afterAll, describe, expect, test } from 'vitest'

import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { encodeStatementPost } from '#core/social/records/payloads.ts'
import { pnlStatementText } from '#core/social/records/pnlStatement.ts'
import { brethelPnlTopic } from '#core/social/records/topics.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { foundBrethel } from '#social/graph/brethels.ts'
import { setProfile } from '#social/graph/profiles.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'

import { loadStanding } from './loadStanding.ts'
import { type ActivityEntry, countActivity, dayOf, questsOf, rankOf, streakOf, xpOf } from './standing.ts'

const MONDAY = Date.UTC(2026, 0, 5) / 1000
const DAY = 86_400
/**
 * Without a `ref` an entry of kind 0 counts as a post; with one that isn't zero, as a keep.
 */
const entry = (kind: number, timestamp: number, more: Partial<ActivityEntry> = {}): ActivityEntry => ({
  kind,
  timestamp,
  retracted: false,
  ...more,
})

describe('a standing', () => {
  test('counts what is live, each up to its cap', () => {
    const posts = Array.from({ length: 450 }, () => entry(0, MONDAY))
    // Nine days later, so that `days` would show a second day if a retracted entry slipped
    // through.
    const gone = entry(0, MONDAY + 9 * DAY, { retracted: true })
    const keep = entry(0, MONDAY, { ref: `0x${'1'.repeat(64)}` })
    const activity = countActivity([...posts, gone, keep, entry(10, MONDAY), entry(16, MONDAY)], {
      opened: 50,
      collected: 3,
    })
    expect(activity).toMatchObject({ posts: 450, keeps: 1, lit: true, days: [dayOf(MONDAY)] })
    // 400 posts, a keep, the profile, 40 editions, 3 copies, one day and a streak of two.
    expect(xpOf(activity, 2)).toBe(4000 + 6 + 40 + 1000 + 15 + 5 + 6)
  })

  // With today at 10, days 7 to 9 still give 3, because yesterday is enough. The missing 7 cuts
  // off 5 and 6, and 7 and 8 alone give 0, as neither 9 nor 10 is active.
  test.each([
    [[7, 8, 9], 10, 3],
    [[10], 10, 1],
    [[5, 6, 8, 9, 10], 10, 3],
    [[7, 8], 10, 0],
    [[], 10, 0],
  ])('active on days %j gives on day %i a streak of %i', (days, today, streak) => {
    expect(streakOf(days, today)).toBe(streak)
  })

  test.each([
    [0, 'Murren', 0],
    [100, 'Duskel', 0],
    [200, 'Duskel', 0.5],
    [12_000, 'Veltrace', 1],
  ])('with %i XP is %s', (xp, name, progress) => {
    expect(rankOf(xp)).toMatchObject({ name, progress })
  })

  test('has quests that begin anew each day and each Monday', () => {
    const entries = [entry(1, MONDAY - 1), entry(1, MONDAY), entry(14, MONDAY + DAY), entry(0, MONDAY)]
    const done = (now: number) => questsOf(entries, now).map((quest) => quest.done)
    // In the order of `QUESTS`. On Tuesday the entry of kind 14 fills the daily quest and half of
    // `brethel-2`; the reply one second before Monday belongs to the week before.
    expect(done(MONDAY + DAY)).toEqual([1, 1, 0, 1, 0])
    // The week is taken whole, so on Monday the entry of Tuesday already counts for `brethel-2`.
    expect(done(MONDAY)).toEqual([1, 1, 0, 1, 0])
    expect(done(MONDAY - 1)).toEqual([0, 1, 0, 0, 0])
  })
})

test('a statement counts as signed only under the Brethel that its signature names', async () => {
  const { world, keyring, newPersona } = await socialWorld()
  afterAll(() => world.close())
  const persona = await newPersona()
  orThrow(await setProfile(persona, { name: 'Sol', bio: '' }))
  const [one, other] = [
    orThrow(await foundBrethel(persona, { name: 'One', about: '', open: true })).id,
    orThrow(await foundBrethel(persona, { name: 'Other', about: '', open: true })).id,
  ]
  const [account] = (await keyring.state()).accounts
  const numbers = { period: '2026-W01', cents: -123_405, trades: 7 }
  const signedText = pnlStatementText(persona.address, one, numbers)
  expect(signedText).toContain('\nrealised: -$1,234.05 USD\ntrades: 7')
  const sig = await keyring.signPersonalMessage('hd:w1:0', bytesTo0x(utf8ToBytes(signedText)))
  const text = encodeStatementPost({ ...numbers, wallet: account?.evmAddress as `0x${string}`, sig })
  const openBook = async () =>
    (await loadStanding(persona.address, true)).badges.find(({ id }) => id === 'open-book')?.earned

  // The same text and signature as in the second attempt: just the topic differs, while the signed
  // text names `one`.
  orThrow(await inscribeText(persona, KIND_STATEMENT, brethelPnlTopic(other), text))
  expect(await openBook(), 'copied into another Brethel').toBe(false)
  orThrow(await inscribeText(persona, KIND_STATEMENT, brethelPnlTopic(one), text))
  expect(await openBook()).toBe(true)
  // Both statements earn XP, whichever Brethel was signed for: 100 + 24 + 40 + 5 + 3 is 172,
  // between the levels at 100 and 300.
  expect(await loadStanding(persona.address)).toMatchObject({
    activity: { founded: 2, statements: 2, lit: true },
    xp: 2 * 50 + 2 * 12 + 40 + 5 + 3,
    rank: { name: 'Duskel' },
  })
})
