import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { memoryLocalStorage } from '#guard/testing/memoryLocalStorage.ts'

import { DAY_MS, clampDailyCap, newSiteGrant, spentTodayUsd } from './core/siteGrant.ts'
import { activeResolution, answerRequest, confirmRequest } from './resolutions.ts'
import {
  addSpend,
  dropSpend,
  ensureGrant,
  grantOf,
  grantSite,
  revokeSiteGrant,
  setGrantDefaults,
  spentBy,
  updateSiteGrant,
} from './sitePermissions.ts'

const SITE = { key: 'app|https://a.example', transport: 'app', origin: 'https://a.example' } as const
const KEY = 'zelvar-site-perms'

let storage: ReturnType<typeof memoryLocalStorage>
beforeEach(() => void (storage = memoryLocalStorage()))
afterEach(() => void vi.useRealTimers())

test('caps and lifetimes stay within their bounds', () => {
  expect([undefined, -5, 'abc', Infinity, 12.6, 5e9, 0].map(clampDailyCap)).toEqual([
    200, 200, 200, 200, 13, 1e9, 0,
  ])
  expect([0, 1000].map((expiryDays) => newSiteGrant({ ...SITE, expiryDays }, 0).expiresAt / DAY_MS)).toEqual([
    1, 365,
  ])
})

test('a spend counts for 24 hours, and not before its time', () => {
  const now = 2 * DAY_MS
  const spends = [DAY_MS, DAY_MS + 1, now, now + 1].map((at, index) => ({
    site: SITE.origin,
    at,
    usd: 10 ** index,
  }))
  expect(spentTodayUsd(spends, SITE, now)).toBe(110)
})

test('a connected site gets the defaults by itself, unless the person revoked it', () => {
  setGrantDefaults({ level: 'trade', dailyCapUsd: 50 })
  expect(ensureGrant(SITE)).toMatchObject({ level: 'trade', dailyCapUsd: 50, legacy: true })
  updateSiteGrant(SITE.key, { dailyCapUsd: 75.4 })
  expect(ensureGrant(SITE)).toMatchObject({ dailyCapUsd: 75 })
  expect(grantOf(SITE.key)).not.toHaveProperty('legacy')

  revokeSiteGrant(SITE.key)
  expect([ensureGrant(SITE), grantOf(SITE.key)]).toEqual([undefined, undefined])
  grantSite(SITE, { level: 'full', dailyCapUsd: 1, allowApprovals: false, onlyChain: 'base' })
  expect(grantOf(SITE.key)).toMatchObject({ allowApprovals: true, chains: ['base'] })
  revokeSiteGrant(SITE.key, false)
  expect(ensureGrant(SITE)).toMatchObject({ level: 'trade', dailyCapUsd: 50 })
})

test('all connections of a site spend from one limit, also those that are made later', () => {
  vi.useFakeTimers()
  const session = (topic: string, origin: string = SITE.origin) =>
    ({ key: `wc|${topic}`, transport: 'wc', origin }) as const
  const spend = (usd: number) => ({ site: SITE.origin, at: Date.now(), usd })
  grantSite(SITE)
  addSpend(spend(150))
  revokeSiteGrant(SITE.key, false)
  grantSite(session('later'))
  // Sent while nothing was connected.
  revokeSiteGrant('wc|later', false)
  addSpend(spend(40))
  addSpend(spend(9))
  dropSpend(spend(9))
  expect([SITE, session('back'), session('other', 'constructor')].map(spentBy)).toEqual([190, 190, 0])
  vi.advanceTimersByTime(DAY_MS)
  expect(spentBy(SITE)).toBe(0)
  addSpend(spend(1))
  expect(JSON.parse(storage.items.get(KEY) ?? '')).toMatchObject({ spends: [spend(1)] })
})

test.each([
  { level: 'admin' },
  { dailyCapUsd: null },
  { expiresAt: 'never' },
  { chains: 'base' },
  { key: 'app|b' },
])('a stored grant with %j is dropped, as are defaults of an unknown level', (damage) => {
  const grants = { [SITE.key]: { ...newSiteGrant({ ...SITE, level: 'full' }, 0), ...damage } }
  storage.items.set(KEY, JSON.stringify({ grants, revoked: 7, defaults: { level: 'admin' } }))
  expect(grantOf(SITE.key)).toBeUndefined()
  expect(ensureGrant(SITE)?.level).toBe('view')
})

test('a revoke that storage refuses says so, holds in this tab, and is stored with the next write', () => {
  grantSite(SITE)
  storage.isFull = true
  expect([revokeSiteGrant(SITE.key), ensureGrant(SITE)]).toEqual([false, undefined])
  storage.isFull = false
  expect(setGrantDefaults({ level: 'view', dailyCapUsd: 5 })).toBe(true)
  expect(JSON.parse(storage.items.get(KEY) ?? '')).toHaveProperty('grants', {})
})

test('a confirmation covers one request for five minutes; an acknowledgement stays', () => {
  vi.useFakeTimers()
  const check = (value: bigint) => ({ input: { grantKey: SITE.key, method: 'm', params: [{ value }] } })
  confirmRequest('r', check(1n))
  vi.advanceTimersByTime(300_000)
  answerRequest('r', { repAck: true })
  expect([1n, 2n].map((value) => activeResolution('r', check(value))?.reauthed)).toEqual([true, false])
  vi.advanceTimersByTime(1)
  expect(activeResolution('r', check(1n))).toMatchObject({ reauthed: false, repAck: true })
})
