import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { memoryLocalStorage } from '#guard/testing/memoryLocalStorage.ts'

import {
  DAY_MS,
  type SiteGrant,
  clampDailyCap,
  newSiteGrant,
  recordSpend,
  spentTodayUsd,
} from './core/siteGrant.ts'
import { acknowledgeReputation, activeResolution, requestFingerprint, resolveRequest } from './resolutions.ts'
import {
  changeSiteGrant,
  ensureGrant,
  grantOf,
  grantSite,
  revokeSiteGrant,
  setGrantDefaults,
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
  const spends = [DAY_MS, DAY_MS + 1, now, now + 1].map((at, index) => ({ at, usd: 10 ** index }))
  const grant = { ...newSiteGrant(SITE, 0), spends }
  expect(spentTodayUsd(grant, now)).toBe(110)
  expect(recordSpend(grant, 0, now).spends).toEqual(spends.slice(1, 3))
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

test('a site that leaves and comes back keeps what it has spent, for the rest of the day', () => {
  vi.useFakeTimers()
  const leave = () => void revokeSiteGrant(SITE.key, false)
  const spent = () => spentTodayUsd(ensureGrant(SITE) as SiteGrant, Date.now())
  grantSite(SITE)
  changeSiteGrant(SITE.key, (grant) => recordSpend(grant, 150, Date.now()))
  leave()
  leave()
  grantSite(SITE)
  leave()
  expect(spent()).toBe(150)
  vi.advanceTimersByTime(DAY_MS)
  leave()
  expect(JSON.parse(storage.items.get(KEY) ?? '')).toHaveProperty('spent', {})
})

test('all connections of a site spend from one limit, also those that are made later', () => {
  const session = (topic: string, origin: string = SITE.origin) =>
    ({ key: `wc|${topic}`, transport: 'wc', origin }) as const
  const spend = (topic: string, usd: number) =>
    changeSiteGrant(session(topic).key, (grant) => recordSpend(grant, usd, Date.now()))
  const spent = (key: string) => spentTodayUsd(grantOf(key) as SiteGrant, Date.now())
  for (const site of [SITE, session('first'), session('beside')]) grantSite(site)
  grantSite(session('other', 'constructor'))
  spend('first', 150)
  spend('beside', 40)
  grantSite(session('later'))
  const keys = [SITE.key, ...['first', 'beside', 'later', 'other'].map((topic) => session(topic).key)]
  expect(keys.map(spent)).toEqual([190, 190, 190, 190, 0])
  for (const key of keys) revokeSiteGrant(key, false)
  grantSite(session('back'))
  expect(spent('wc|back')).toBe(190)
})

test.each([
  { level: 'admin' },
  { dailyCapUsd: null },
  { expiresAt: 'never' },
  { spends: [null] },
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
  resolveRequest('r', { reauthed: true, fingerprint: requestFingerprint(check(1n)) })
  vi.advanceTimersByTime(300_000)
  acknowledgeReputation('r', true)
  expect([1n, 2n].map((value) => activeResolution('r', check(value))?.reauthed)).toEqual([true, false])
  vi.advanceTimersByTime(1)
  expect(activeResolution('r', check(1n))).toMatchObject({ reauthed: false, repAck: true })
})
