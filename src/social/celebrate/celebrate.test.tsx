/*
 * Tests the queue of cards through the rendered overlay, and the cards that `noteStanding` adds
 * when a standing gets better. The clock is faked and starts just before a week ends, so a test
 * can step into the next one. The queue is module state that outlives a test, so it is emptied
 * after each.
 */
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { noteStanding } from '#social/standing/noteStanding.ts'
import { type ActivityEntry, badgesOf, countActivity, questsOf, rankOf } from '#social/standing/standing.ts'

import { endFx, showSocialFx, waitingFx } from './showSocialFx.ts'
import { SocialFxOverlay } from './SocialFxOverlay.tsx'

const HOUR = 3_600_000
/**
 * One minute before Monday in UTC; adding HOUR gives 00:59 on Monday.
 */
const SUNDAY_NIGHT = Date.UTC(2026, 0, 4, 23, 59)

beforeEach(() => {
  vi.useFakeTimers({ now: SUNDAY_NIGHT })
  localStorage.clear()
})
afterEach(() => {
  cleanup()
  for (const { id } of waitingFx()) endFx(id)
  vi.useRealTimers()
})

const titles = () => waitingFx().map(({ title, sub }) => (sub ? `${title}: ${sub}` : title))
const clear = () => {
  for (const { id } of waitingFx()) endFx(id)
}

test('cards show one after another, and the oldest of five gives way', () => {
  render(<SocialFxOverlay />)
  act(() => ['one', 'two', 'three', 'four', 'five'].forEach((title) => showSocialFx(title)))
  const seen: (string | undefined)[] = []
  // Each step lasts as long as the overlay shows a card. Four cards are left, so the fifth look
  // finds an empty status.
  for (let at = 0; at < 5; at++) {
    seen.push(screen.getByRole('status').textContent)
    act(() => void vi.advanceTimersByTime(2300))
  }
  expect(seen).toEqual(['two', 'three', 'four', 'five', ''])
})

const address = `0x${'aB'.repeat(20)}` as const
const posted = (count: number, kind = 0): ActivityEntry[] =>
  Array.from({ length: count }, () => ({ kind, timestamp: Date.now() / 1000, retracted: false }))

function standing(entries: readonly ActivityEntry[], xp: number) {
  const activity = countActivity(entries, { opened: 0, collected: 0 })
  const quests = questsOf(entries, Date.now() / 1000)
  return { activity, xp, streak: 0, rank: rankOf(xp), badges: badgesOf(activity, 0, 0), quests }
}

test('a new rank and finished quests are celebrated once, and not on first sight', () => {
  // The first standing of an address is only what later ones are compared with.
  noteStanding(address, standing(posted(1), 99))
  expect(titles()).toEqual([])
  const better = standing([...posted(1), ...posted(3, 1), ...posted(2, 14)], 1500)
  noteStanding(address, better)
  const [rank, ...quests] = titles()
  expect(rank).toBe('You are Talmire now: 1,500 XP')
  expect(quests).toEqual([
    'Quest done: Reply 3 times this week',
    'Quest done: Post twice in a Brethel this week',
  ])
  clear()
  // The same standing under the address in lower case brings no card, so letter case doesn't make
  // it a new address.
  noteStanding(address.toLowerCase() as typeof address, better)
  expect(titles()).toEqual([])

  noteStanding(address, standing(posted(0), 50))
  expect(titles(), 'a lower rank').toEqual([])
  vi.setSystemTime(SUNDAY_NIGHT + HOUR)
  // `posted` reads the clock when it is called, so these replies fall in the new week and finish
  // the same quest again.
  noteStanding(address, standing(posted(3, 1), 60))
  expect(titles(), 'Monday is a new week').toEqual(['Quest done: Reply 3 times this week'])
})
