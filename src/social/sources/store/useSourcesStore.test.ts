/*
 * Runs the sources store against simulated networks, with a map standing in for localStorage and a
 * fake IndexedDB. Store tests begin with `setUp`, which routes fetch into a world of their own and
 * loads a first store. Further stores made by its `tab` share the storage but not the memory, so
 * they play a second tab or a reloaded page. Races are staged by holding requests back, changing
 * the accounts meanwhile and then letting the answers through.
 */
import 'fake-indexeddb/auto'

import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'
import { sealedDraft } from '#social/store/sealedDraft.ts'
import { FAULTS } from '#world/faults.ts'

import { remainingBudget } from './sourcesMeta.ts'
import { createSourcesStore, visibleSourcePosts } from './useSourcesStore.ts'

/**
 * The raw storage, within reach of the tests, so that they can search it, empty it or put an old
 * record back.
 */
let stored: Map<string, string>
beforeEach(() => {
  stored = new Map()
  vi.stubGlobal('localStorage', {
    // A map gives undefined for a missing key, but localStorage gives null, and the store takes a
    // null record to mean that nothing is linked.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  })
})
// Also undoes what single tests replace, such as fetch, indexedDB and sessionStorage.
afterEach(() => void vi.unstubAllGlobals())

async function setUp() {
  const feeds = await feedWorld()
  vi.stubGlobal('fetch', feeds.world.fetch)
  const tab = async () => {
    const store = createSourcesStore()
    await store.getState().load()
    return store
  }
  const store = await tab()
  const link = async (...sources: Exclude<SourceId, 'nostr'>[]) => {
    for (const source of sources) {
      await store.getState().link(source, feeds.logins[source])
      // `link` starts the first read without waiting for it, so the posts may not be there yet
      // when it returns. X is metered and isn't read on linking, so it has nothing to wait for.
      await settled()
    }
  }
  const settled = () =>
    vi.waitFor(() => {
      // An error counts as settled too. Comparing the list itself makes a failure name the status
      // that is still loading.
      const busy = Object.values(store.getState().status).filter(({ state }) => state === 'loading')
      expect(busy).toEqual([])
    })
  return { ...feeds, store, link, settled, tab }
}

type Store = ReturnType<typeof createSourcesStore>
const linked = (store: Store) => store.getState().accounts.map(({ source }) => source)
/**
 * One entry for each visible post, not for each network: the part of its key before the colon.
 */
const shown = (store: Store) => visibleSourcePosts(store.getState()).map(({ key }) => key.split(':')[0])

/** Holds every request back until it is let go. */
function holdRequests() {
  // Takes the fetch in place at this moment, so `setUp` must have put the world's there first.
  const { fetch } = globalThis
  let letGo = (): void => undefined
  const gate = new Promise<void>((resolve) => (letGo = resolve))
  const asked = vi.fn<typeof fetch>(async (...request) => {
    // The call is recorded before it waits, so a test can see that a request is under way while it
    // is held.
    await gate
    return fetch(...request)
  })
  vi.stubGlobal('fetch', asked)
  // A test that fails early would otherwise leave its requests waiting for good.
  onTestFinished(letGo)
  return { asked, letGo }
}

describe('linked accounts', () => {
  test('are sealed, found again after a reload, and gone with the last one', async () => {
    const { store, link, logins, tab } = await setUp()
    await link('mastodon', 'x')
    // Searches all that is stored, so a secret that slipped into the cached posts or the settings
    // would be found as well.
    const everything = [...stored.values()].join()
    for (const secret of [logins.mastodon.token, logins.x.accessSecret])
      expect(everything).not.toContain(secret)
    const record = stored.get(socialKeys.sources)

    const reloaded = await tab()
    expect(reloaded.getState()).toMatchObject({ ready: true, kept: true })
    expect(linked(reloaded)).toEqual(['mastodon', 'x'])
    // Mastodon's two posts come from the cache, as `load` asks no network. X is linked but was not
    // read.
    expect(shown(reloaded)).toEqual(['mastodon', 'mastodon'])

    await store.getState().unlink('mastodon')
    await store.getState().unlink('x')
    expect(stored.has(socialKeys.sources)).toBe(false)
    expect(store.getState()).toMatchObject({ kept: true, posts: {} })
    // The key is gone too: a copy of the record opens no more.
    stored.set(socialKeys.sources, record ?? '')
    expect(linked(await tab())).toEqual([])
  })

  test('take no words along that somebody is writing', async () => {
    const { store, link } = await setUp()
    vi.stubGlobal('sessionStorage', localStorage)
    await sealedDraft('zelvar-draft').store('not posted yet')
    await link('mastodon')
    // This was the last account, so the sealed record is forgotten with it, and the draft has to
    // survive that.
    await store.getState().unlink('mastodon')
    expect(await sealedDraft('zelvar-draft').read()).toBe('not posted yet')
  })

  test('last as long as the page where the browser keeps nothing', async () => {
    const { store, link, tab } = await setUp()
    // Without IndexedDB nothing can be sealed: the account stays in this store's memory, and
    // another tab finds no record.
    vi.stubGlobal('indexedDB', undefined)
    await link('mastodon')
    expect(store.getState().kept).toBe(false)
    expect(shown(store)).toHaveLength(2)
    expect(linked(await tab())).toEqual([])
  })

  test('outlive a full storage: posts make room for them', async () => {
    const { link, tab } = await setUp()
    await link('mastodon')
    // Refuses the sealed record as long as cached posts are stored. The second link can last only
    // if those are removed first.
    vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
      if (key === socialKeys.sources && stored.has(socialKeys.sourcesPosts)) throw new Error('Quota')
      stored.set(key, text)
    })
    await link('bluesky')
    expect(linked(await tab())).toEqual(['mastodon', 'bluesky'])
  })

  test('are shown again when they are linked anew', async () => {
    const { store, link } = await setUp()
    await link('mastodon')
    // Unlinking leaves the network in `off`. It is the new link that takes it out; otherwise both
    // posts would stay hidden.
    store.getState().setOn('mastodon', false)
    await store.getState().unlink('mastodon')
    await link('mastodon')
    expect(shown(store)).toHaveLength(2)
  })

  test('that were removed with the wallet don’t come back with a late answer', async () => {
    const { store, logins } = await setUp()
    const { letGo } = holdRequests()
    const linking = store.getState().link('mastodon', logins.mastodon)
    // Raises the store's count of wipes while `link` is waiting. The count it began with is then
    // out of date, so it adopts no account and writes nothing.
    await sessionHooks.wipe.run(1000)
    // From here on, whatever turns up in the storage was written by the late answer.
    stored.clear()
    letGo()
    await linking
    expect(linked(store)).toEqual([])
    expect(stored.size).toBe(0)
  })
})

test('a late answer counts only for the account that was asked', async () => {
  const { store, link, logins, timelines, settled, expireBlueskyTokens } = await setUp()
  await link('bluesky')
  expireBlueskyTokens()
  timelines.bluesky.say('mira', 'Too late')
  const { asked, letGo } = holdRequests()
  const late = store.getState().refresh('bluesky', true)
  // The refresh must already be asking. Unlinked any sooner, it would end without a request and
  // the race would not take place.
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce())
  await store.getState().unlink('bluesky')
  letGo()
  await late
  expect(store.getState()).toMatchObject({ accounts: [], posts: {}, status: {} })
  // The late answer also brings a renewed session, which must not write the record again.
  expect(stored.has(socialKeys.sources)).toBe(false)

  await store.getState().link('bluesky', logins.bluesky)
  await settled()
  expect(shown(store)).toHaveLength(3)
})

test('two tabs renew one session without ending it for each other', async () => {
  const { store, link, tab, expireBlueskyTokens } = await setUp()
  await link('bluesky')
  // Loaded before the tokens expire, so both tabs start out with the same old session.
  const other = await tab()
  expireBlueskyTokens()
  // All three calls wait for one lock. Whoever comes next first takes up the session renewed
  // before it, instead of renewing with one that has ended.
  await Promise.all([
    store.getState().refresh('bluesky', true),
    other.getState().refresh('bluesky', true),
    store.getState().post(['bluesky'], 'Hi'),
  ])
  for (const one of [store, other]) expect(one.getState().status.bluesky).toMatchObject({ state: 'idle' })
  // A second expiry shows that the stored session is the live one, since the reloaded tab has to
  // renew from it.
  expireBlueskyTokens()
  const reloaded = await tab()
  await reloaded.getState().refresh('bluesky', true)
  expect(reloaded.getState().status.bluesky).toMatchObject({ state: 'idle' })
})

test('one dead network costs only its own news, and what was read stays', async () => {
  const { world, store, link } = await setUp()
  await link('bluesky', 'mastodon')
  world.fault('mastodon', FAULTS.busy)
  // Forced, because both were read a moment ago and would not be due yet.
  await Promise.all(['bluesky', 'mastodon'].map((id) => store.getState().refresh(id as SourceId, true)))
  expect(store.getState().status).toMatchObject({
    bluesky: { state: 'idle' },
    mastodon: { state: 'error', why: { code: 'status' } },
  })
  // Two posts of each: Mastodon's are those from before the fault.
  expect(shown(store)).toHaveLength(4)
  store.getState().setOn('bluesky', false)
  expect(new Set(shown(store))).toEqual(new Set(['mastodon']))
})

describe('X', () => {
  test('is read when asked, within the day’s budget', async () => {
    const { world, store, link, timelines } = await setUp()
    await link('x')
    const { refresh, refreshAll, setBudget } = store.getState()
    await refreshAll()
    expect(shown(store), 'by itself').toEqual([])
    await refresh('x', true)
    timelines.x.say('mira', 'One more')
    await refresh('x', true)
    expect(shown(store)).toHaveLength(3)
    // The first read bills 50 beforehand and gives back 48 for its two posts. The second asks from
    // the cursor on and adds one: 2 + 1 = 3.
    expect(store.getState().used.n).toBe(3)

    setBudget(3)
    // With 3 of 3 used nothing is left, so the refresh must end before it sends a request.
    const asked = world.requests.length
    await refresh('x', true)
    expect(store.getState().status.x).toMatchObject({ state: 'error', error: 'budget' })
    expect(world.requests).toHaveLength(asked)
  })

  // Both reads bill 50 beforehand. A lost answer leaves that standing, while a refusal takes it
  // back: 50 - 50 = 0.
  test.each([
    ['an answer that is lost counts as read', { acceptThenDrop: true }, 50],
    ['a refusal counts for nothing', { status: 429 }, 0],
  ])('%s', async (_, fault, used) => {
    const { world, store, link } = await setUp()
    await link('x')
    world.fault('social-x', { ...fault, on: 'reverse_chronological' })
    await store.getState().refresh('x', true)
    expect(store.getState()).toMatchObject({ status: { x: { state: 'error' } }, used: { n: used } })
  })

  test('is never paid for twice: not by two tabs at once, nor after another tab has read its own networks', async () => {
    const { world, link, tab } = await setUp()
    await link('x', 'mastodon')
    const [one, other] = [await tab(), await tab()]
    await Promise.all([one, other].map((each) => each.getState().refresh('x', true)))
    const reads = world.requests.filter(({ url }) => url.includes('reverse_chronological'))
    // The second tab waits for the first, then takes up its stored cursor and asks just for what
    // is newer.
    expect(reads.map(({ url }) => url.includes('since_id='))).toEqual([false, true])

    const third = await tab()
    // This tab no longer knows X's posts. Storing Mastodon's must leave them in the cache, as the
    // cursor would not bring them again.
    third.setState({ posts: {} })
    await third.getState().refresh('mastodon', true)
    expect(shown(await tab()).filter((source) => source === 'x')).toHaveLength(2)
  })

  test.each([
    ['95 of 100 read today', 100, '2026-03-01', 95, 5],
    ['yesterday’s don’t count', 100, '2026-02-28', 95, 100],
    ['a budget lowered later', 50, '2026-03-01', 95, 0],
  ])('%s', (_, budget, day, n, left) => {
    // One second into the new UTC day, a count from the day before is dropped. On the same day 100
    // - 95 leaves 5, and 50 - 95 is raised to 0.
    expect(remainingBudget({ budget, used: { day, n } }, Date.parse('2026-03-01T00:00:01Z'))).toBe(left)
  })
})

test('each network says for itself what became of a post', async () => {
  const { world, store, link, timelines, setXCredit } = await setUp()
  // Farcaster is linked as well, yet `notLinked` is expected of it: `post` gives that error also
  // where an adapter has no way to post.
  await link('bluesky', 'mastodon', 'x', 'farcaster')
  // The post is accepted but its answer is lost, hence `unsure`. X refuses for want of credit,
  // which is certain.
  world.fault('bluesky', { on: 'createRecord', acceptThenDrop: true })
  setXCredit(0)
  const results = await store.getState().post(['bluesky', 'x', 'mastodon', 'farcaster'], 'Hello')
  expect(results).toMatchObject([
    { source: 'bluesky', unsure: true, why: { code: 'silent' } },
    { source: 'x', unsure: false, why: { code: 'x.noCredit' } },
    { source: 'mastodon', link: 'https://mastodon.example/@alice/4' },
    { source: 'farcaster', unsure: false, why: { code: 'notLinked' } },
  ])
  // Exactly one post arrived, so the silence did not lead to a second try.
  expect(timelines.bluesky.posted()).toEqual(['Hello'])
})
