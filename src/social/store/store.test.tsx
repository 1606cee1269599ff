/*
 * Checks the social store from outside, through `localStorage` and a stubbed `fetch`. The first
 * half covers the person's preferences: reading a damaged record, merging the changes of two
 * stores, a browser that refuses to write, and the choice between a persona and the wallet. The
 * second half serves the operator's files and follows them through loading, keeping and filtering.
 * Storage is emptied before each test, but `useSocialStore` is made once at import and keeps its
 * state between tests.
 */
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { socialKeys } from '#config/storageKeys/social.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { filterModerated } from '#social/moderation/filterModerated.ts'
import { mediaHeld } from '#social/moderation/hostedLists.ts'

import { useModerationSets } from './useModerationSets.ts'
import { createSocialStore, useSocialStore } from './useSocialStore.ts'

const NOW = 1_800_000_000
const address = (digit: string) => `0x${digit.repeat(40)}`
const id = (digit: string) => `0x${digit.repeat(64)}`

beforeEach(() => localStorage.clear())
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const stored = () => JSON.parse(localStorage.getItem(socialKeys.prefs) ?? '') as Record<string, unknown>

describe('what the person chose', () => {
  test('survives a damaged record, entry by entry', () => {
    // Each field breaks a rule of its own. Persona 16 is past the last slot and 1.5 is no integer;
    // 7 is no account id; upper-case addresses are dropped, not converted. Only a real `true`
    // accepts, and only a real `false` turns pictures off, so "true" is refused and 0 leaves them
    // on.
    const record = {
      persona: { 'hd:w1:0': 3, 'hd:w1:1': 16, 'imp:k': 1.5, 7: 2 },
      blocked: [address('a'), address('A'), 5],
      hidden: [id('b'), address('b')],
      hiddenLens: ['abc1', 'a b'],
      following: 'nobody',
      acceptedPermanence: 'true',
      autoPictures: 0,
      personaCount: 17,
      identity: 'loud',
    }
    localStorage.setItem(socialKeys.prefs, JSON.stringify(record))
    expect(createSocialStore().getState()).toMatchObject({
      persona: { 'hd:w1:0': 3 },
      blocked: [address('a')],
      hidden: [id('b')],
      hiddenLens: ['abc1'],
      following: [],
      acceptedPermanence: false,
      autoPictures: true,
      personaCount: 2,
      identity: null,
    })
  })

  test('is stored whole, and joins what another tab has stored', () => {
    // Two stores over one storage act as two tabs. Neither hears of the other until its own next
    // change, which starts from the stored record.
    const [one, other] = [createSocialStore(), createSocialStore()]
    one.getState().block(address('A'))
    other.getState().follow(address('b'))
    other.getState().hide(id('C'))
    expect(other.getState().blocked).toEqual([address('a')])
    expect(stored()).toMatchObject({ blocked: [address('a')], following: [address('b')], hidden: [id('c')] })
    one.getState().unblock(address('A'))
    expect(stored()).toMatchObject({ blocked: [], following: [address('b')] })
  })

  test('holds in this tab when the browser refuses to store it', () => {
    const store = createSocialStore()
    // Reading still works but gives the old record, so a store that trusted it after a failed
    // write would lose its own change.
    vi.stubGlobal('localStorage', {
      // From when there was room.
      getItem: () => JSON.stringify({ adult: false, following: [address('f')] }),
      setItem: () => {
        throw new DOMException('full', 'QuotaExceededError')
      },
    })
    store.getState().confirmAdult()
    // The first change took `following` from the old record and failed to write. This one has to
    // start from memory, or `adult` would be false again.
    store.getState().block(address('a'))
    expect(store.getState()).toMatchObject({
      adult: true,
      blocked: [address('a')],
      following: [address('f')],
    })
  })

  test('of five thousand and one authors, the first is let go', () => {
    // The addresses are the numbers 0 to 4999, so the new one is not among them and pushes out the
    // one for 0.
    const following = Array.from({ length: 5000 }, (_, at) => `0x${at.toString(16).padStart(40, '0')}`)
    localStorage.setItem(socialKeys.prefs, JSON.stringify({ following }))
    const store = createSocialStore()
    store.getState().follow(address('a'))
    expect(store.getState().following).toHaveLength(5000)
    expect(store.getState().following.at(-1)).toBe(address('a'))
  })

  test('a persona follows its account, and the wallet its address', () => {
    const { getState } = createSocialStore()
    getState().setPersona('hd:w1:0', WALLET_PERSONA)
    expect(getState().personaOf('hd:w1:0'), 'no address is known').toBe(0)
    getState().registerAccountAddress('hd:w1:0', address('A'))
    getState().setPersona('hd:w1:0', 5)
    // The 5 stays stored for the account, but the wallet goes before it.
    getState().setPersona('hd:w1:0', WALLET_PERSONA)
    expect(getState().personaOf('hd:w1:0')).toBe(WALLET_PERSONA)
    // The choice is kept by address, so a second account with the same address has it without
    // choosing.
    getState().registerAccountAddress('imp:k', address('a'))
    expect(getState().personaOf('imp:k'), 'the same key, imported').toBe(WALLET_PERSONA)
    // A numbered persona takes the address out of `walletIdentity`; otherwise `personaOf` would
    // still answer with the wallet.
    getState().setPersona('hd:w1:0', 3)
    expect(getState().personaOf('hd:w1:0')).toBe(3)
    expect(getState().walletIdentity).toEqual([])
    getState().setPersona('hd:w1:0', WALLET_PERSONA)
    getState().forgetAccount('hd:w1:0', address('A'))
    expect(stored()).toMatchObject({ persona: {}, walletIdentity: [] })
  })
})

describe("the operator's lists", () => {
  // Answers by path alone; a file that isn't named gets a 404, so `serve({})` puts all of them out
  // of reach.
  const serve = (files: Record<string, unknown>) =>
    vi.stubGlobal('fetch', async (url: string) => {
      const file = files[new URL(url).pathname]
      return file === undefined ? new Response('', { status: 404 }) : Response.json(file)
    })
  const file = (updatedAt: number, more: object = {}) => ({
    v: 1,
    updatedAt,
    screenedBlock: 500,
    authors: [],
    ids: [],
    roots: [],
    ...more,
  })

  test('hide posts by author, id and contents, also while they are out of reach', async () => {
    serve({
      '/social-blocklist.json': { authors: [address('A'), 'junk'], ids: [], roots: [id('2')] },
      '/social-moderation.json': file(NOW, { ids: [id('3')] }),
    })
    // Holds only before the first `loadShared` of this shared store, so no earlier test may call
    // it.
    expect(useSocialStore.getState().sharedState).toBe('loading')
    await useSocialStore.getState().loadShared()
    expect(useSocialStore.getState().sharedState).toBe('ready')
    useSocialStore.getState().block(address('b'))
    const { result } = renderHook(useModerationSets)
    const post = (author: string, postId: string, root: string, retracted = false) =>
      ({ author, id: postId, inscription: { root }, retracted }) as InscribedPost
    // The first four fall to one rule each: the served authors, the person's own block, a served
    // root and a moderated id. The fifth is retracted, and only the last may remain. The
    // upper-case author shows that case makes no difference.
    const posts = [
      post(address('a').toUpperCase().replace('0X', '0x'), id('5'), id('6')),
      post(address('b'), id('5'), id('6')),
      post(address('c'), id('5'), id('2')),
      post(address('c'), id('3'), id('6')),
      post(address('c'), id('5'), id('6'), true),
      post(address('c'), id('5'), id('6')),
    ]
    expect(filterModerated(posts, result.current)).toEqual([posts[5]])

    serve({})
    await useSocialStore.getState().loadShared()
    expect(useSocialStore.getState()).toMatchObject({
      sharedState: 'stale',
      shared: { authors: [address('a')] },
      moderation: { ids: [id('3')] },
    })
    // Without the kept copies, a new store has nothing to fall back on, and "stale" becomes
    // "unavailable".
    localStorage.clear()
    const empty = createSocialStore()
    await empty.getState().loadShared()
    expect(empty.getState()).toMatchObject({ sharedState: 'unavailable', moderation: undefined })
  })

  // The columns are the time of the kept file, the served file and the time of the one to be used.
  // Newer wins, except that a kept file two days ahead of the clock gives way even to one from
  // 1000. A file without `roots` isn't accepted at all.
  test.each([
    ['an older file', 2000, file(1000), 2000],
    ['a newer file', 2000, file(2001), 2001],
    ['a file in place of one from the future', NOW + 2 * 86_400, file(1000), 1000],
    ['a file without its roots', 2000, { ...file(3000), roots: undefined }, 2000],
  ])('%s', async (_, kept, served, used) => {
    // Only the date is faked: real timers keep running for the request.
    vi.useFakeTimers({ now: NOW * 1000, toFake: ['Date'] })
    localStorage.setItem(socialKeys.moderation, JSON.stringify(file(kept)))
    serve({ '/social-moderation.json': served })
    const store = createSocialStore()
    await store.getState().refreshModeration()
    expect(store.getState().moderation?.updatedAt).toBe(used)
    // A new store starts from storage, so this shows that the choice was also kept there.
    expect(createSocialStore().getState().moderation?.updatedAt).toBe(used)
  })

  test('hold the pictures of blocks that nobody has looked at', () => {
    const screened = { updatedAt: 1, screenedBlock: 500, authors: [], ids: [], roots: [] }
    // Blocks up to 500 count as screened, so 501 is held, while a post without a block is not.
    expect([500n, 501n, undefined].map((block) => mediaHeld(screened, block, false))).toEqual([
      false,
      true,
      false,
    ])
    // The last argument lifts the hold; without any file even block 1 is held.
    expect([mediaHeld(screened, 501n, true), mediaHeld(undefined, 1n, false)]).toEqual([false, true])
  })
})
