/*
 * Runs the Lens client against a simulated world that stands behind the global `fetch`, with one
 * persona set up as a manager of the account `alice`. The tests share that world and its posts, so
 * each uses its own texts to find what it wrote. They cover posting when answers get lost or
 * changed, the life of a session, giving back gas money and reading posts of untrusted form. A
 * fresh sign-in before each test makes up for those that end the session.
 */
import 'fake-indexeddb/auto'

import { encodeFunctionData } from 'viem'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { type Unsure, orThrow } from '#lib/outcome.ts'
import { LENS_ACCOUNT_ABI, LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { FAULTS } from '#world/faults.ts'
import { type World, createWorld } from '#world/world.ts'

import { accountsFor } from './accountsFor.ts'
import type { LensActor } from './LensAccount.ts'
import { createPost, setFollow, upvote } from './lensActions.ts'
import { gasBalance, planWithdrawal, withdrawGas } from './lensNetwork.ts'
import { comments, timeline, toFeedItem } from './lensPosts.ts'
import { signedInAs, signIn, signOut } from './lensSession.ts'

const keyring = await fakeKeyring()
const actorOf = async (persona: number): Promise<LensActor> => ({
  keyring,
  accountId: 'hd:w1:0',
  persona,
  address: await keyring.socialAddress('hd:w1:0', persona),
})

let world: World
let me: LensActor
const lens = () => world.feature('lens')
const account = () => lens().alice.address
// `fetch` is replaced before anything is asked of Lens. The persona has to be a manager before the
// first sign-in, and it needs funds for the transactions that it sends itself.
beforeAll(async () => {
  world = await createWorld({ with: ['lens'] })
  vi.stubGlobal('fetch', world.fetch)
  me = await actorOf(0)
  await lens().addManager(me.address)
  await world.fund('lens', me.address, '1')
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})
beforeEach(() => signIn(me, account()))
// Otherwise Lens would go on posting by itself in later tests, which expect the persona to sign.
afterEach(() => lens().payForAll(false))

const texts = async () => (await lens().posted()).map(({ text }) => text)

test('when Lens posts by itself and nobody hears of it, nothing is posted again', async () => {
  lens().payForAll(true)
  const draft = { text: 'Posted by Lens' }
  // The request takes effect and only its answer is lost, so the client can't know whether the
  // post exists.
  world.fault('lens-api', { acceptThenDrop: true })
  const outcome = await createPost(me, draft)
  expect(outcome.is).toBe('unsure')
  // The very same outcome object comes back: the draft is remembered as unsettled and isn't sent a
  // second time. Its `checkStatus` then finds the post.
  expect(await createPost(me, draft)).toBe(outcome)
  expect(await (outcome as Unsure<unknown>).checkStatus()).toMatchObject({ is: 'done' })
  expect(await texts()).toEqual(['Posted by Lens'])
})

test('a persona finds the account that it manages, and acts for it', async () => {
  expect(await accountsFor(me.address, ({ handle }) => handle === 'alice')).toMatchObject([
    { handle: 'alice', managed: true, canExecute: true },
  ])
  const { items } = await timeline(account())
  const first = items.find(({ lens: { handle } }) => handle === 'mira')
  if (!first) throw new Error('Nothing to read')
  // Pictures per post in the order of the timeline, from a post without any to one with three.
  expect(items.map(({ lens: { media } }) => media.length)).toEqual([0, 1, 1, 3])

  orThrow(await createPost(me, { text: 'Hello from here', commentOn: first.id }))
  // Matching against a list also compares its length, so this is the only comment on the post.
  expect((await comments(first.id)).items).toMatchObject([{ text: 'Hello from here', authorName: '@alice' }])
  await upvote(me, first.id)
  orThrow(await setFollow(me, first.author, true))
  const again = (await timeline(account())).items.find(({ id }) => id === first.id)
  expect(again?.lens).toMatchObject({ comments: 1, reactions: 4 })
})

describe('one answer is lost', () => {
  const picture = { mime: 'image/png', bytes: new Uint8Array([1, 2, 3]) }
  // The last column is the outcome of the first try. Without the storage or the API no transaction
  // goes out, while a lost answer of the network comes after sending, and the client still finds
  // out that it is done.
  test.each([
    ['of the storage', 'lens-grove', 'unsent'],
    ['of the API', 'lens-api', 'unsent'],
    ['of the network', 'lens-rpc', 'done'],
  ])('%s: tried again, the same draft is one post', async (_, service, first) => {
    const draft = { text: `Lost at ${service}`, images: [picture] }
    const on = service === 'lens-rpc' ? FAULTS.sentThenDropped : { acceptThenDrop: true }
    world.fault(service, on)
    expect((await createPost(me, draft)).is).toBe(first)
    // For the network row this repeats a draft that is already posted, and still one post is
    // counted.
    orThrow(await createPost(me, draft))
    expect((await texts()).filter((text) => text === draft.text)).toHaveLength(1)
  })
})

describe('an answer that Lens or somebody on the way has changed is never signed', () => {
  const OTHER = `0x${'12'.repeat(20)}`
  // Puts back the plain world, which the outer setup stubs only once.
  afterEach(() => vi.stubGlobal('fetch', world.fetch))
  // Values are functions because rows are built while tests are collected, when `me` isn't set
  // yet. The fee rows exceed their limit by exactly 1, and the last row wraps an empty inner call,
  // which can't be read as any action.
  test.each([
    ['another address', 'from', () => OTHER],
    ['is not an action', 'to', () => me.address],
    ['is not an action', 'value', () => '1'],
    ['is not an action', 'chainId', () => 1],
    ['unusually high fee', 'gasLimit', () => Number(LENS_CHAIN.maxGas) + 1],
    ['unusually high fee', 'maxFeePerGas', () => String(LENS_CHAIN.maxFeePerGas + 1n)],
    [
      'other than what you asked',
      'data',
      () => encodeFunctionData({ abi: LENS_ACCOUNT_ABI, args: [me.address, 0n, '0x'] }),
    ],
  ])('%s: %s', async (why, field, value) => {
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const response = await world.fetch(url, init)
      // Only API answers are rewritten, and of those only one that holds a raw transaction, so
      // signing in and uploading work as usual.
      if (!url.endsWith('/graphql')) return response
      const answer = (await response.json()) as { data: { post?: { raw?: object } } }
      const { post } = answer.data
      if (post?.raw) post.raw = { ...post.raw, [field]: value() }
      return Response.json(answer)
    })
    const outcome = await createPost(me, { text: field })
    expect(outcome).toMatchObject({ is: 'unsent', error: { message: expect.stringContaining(why) } })
    // The text is the name of the field, which shows that this very draft never reached Lens.
    expect(await texts()).not.toContain(field)
  })
})

describe('the session', () => {
  // The clock must be real again before the next sign-in, or the new session would get a shifted
  // start.
  afterEach(() => vi.useRealTimers())
  // Counts over the whole run, so tests compare it with an earlier count.
  const refreshes = () => world.requests.filter(({ body }) => body.includes('RefreshRequest')).length

  test('is renewed after eight minutes, once for all who wait', async () => {
    const before = refreshes()
    // Only `Date` is faked, so real timers and requests still run. The clock stands at 7 minutes
    // 59 seconds, when no renewal is due; the second added below makes it eight.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 60_000 - 1000 })
    await timeline(account())
    expect(refreshes()).toBe(before)
    vi.setSystemTime(Date.now() + 1000)
    // Both calls find the session due at the same moment and have to share one refresh.
    await Promise.all([timeline(account()), upvote(me, 'world1')])
    expect(refreshes()).toBe(before + 1)
  })

  test('doesn’t open for somebody who has signed out meanwhile', async () => {
    const before = lens().sessions.count()
    signOut()
    // Not awaited: the sign-out on the next line has to come while this sign-in is still under
    // way.
    const late = signIn(me, account())
    signOut(me.address)
    await expect(late).rejects.toThrow('Sign in to Lens first')
    expect(signedInAs(me.address, account())).toBe(false)
    await expect(timeline(account())).rejects.toThrow('Sign in to Lens first')
    // The session from the setup is gone and the late one isn't left behind, hence one less.
    // Polled, since `signOut` isn't awaited.
    await expect.poll(() => lens().sessions.count()).toBe(before - 1)
  })

  test('ends when the wallet locks', async () => {
    // Runs the lock hooks directly; the Lens session has to be among what they end.
    await sessionHooks.lock.run(1000)
    expect(signedInAs(me.address, account())).toBe(false)
    await expect(timeline(account())).rejects.toThrow('Sign in to Lens first')
  })

  test('is that of one persona', async () => {
    // This persona never signed in, and the open session of `me` must not serve it.
    const stranger = await actorOf(2)
    expect(await createPost(stranger, { text: 'Not mine' })).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringContaining('another persona') },
    })
  })
})

test('a persona gives back its GHO, down to the fee', async () => {
  const poor = await actorOf(3)
  // Without any balance the plan itself fails, before a transaction is made.
  await expect(planWithdrawal(poor.address, me.address)).rejects.toThrow('no GHO to withdraw')
  await world.fund('lens', poor.address, '0.5')
  const plan = await planWithdrawal(poor.address, me.address)
  const before = await gasBalance(me.address)
  orThrow(await withdrawGas(poor, me.address, plan))
  // The receiver gets exactly the planned amount, so the fee is paid from what the plan held back.
  expect((await gasBalance(me.address)) - before).toBe(plan.amount)
  // What remains is less than the fee that was planned for, as part of it was spent.
  expect(await gasBalance(poor.address)).toBeLessThan(plan.gas * plan.feePerGas)
})

// Nearly every field here is off in some way. Some faults are mended, as a bad handle that becomes
// null or a count of -1 that becomes 0; those in the loop at the end make the whole post
// disappear.
test('a post is shown only in a form that is known', () => {
  const post = {
    id: 'a1',
    timestamp: '2026-03-01T12:00:00.900Z',
    author: { address: me.address, owner: me.address, username: { localName: 'Not A Handle' } },
    stats: { comments: -1, reactions: 7 },
    metadata: {
      __typename: 'ImageMetadata',
      content: 'x'.repeat(20_001),
      image: { item: `lens://${'a'.repeat(16)}` },
      attachments: [
        'http://a.example/1',
        'https://127.0.0.1/1',
        'https://a:b@a.example/1',
        'https://a.example/1',
        'https://a.example/1',
      ].map((item) => ({ item })),
    },
  }
  const now = Date.parse('2026-03-01T12:00:00Z')
  const read = toFeedItem(post, now)
  // The fraction of a second is cut off, and 20,001 characters become 20,000. The post is 0.9
  // seconds ahead of `now` and still accepted.
  expect(read).toMatchObject({
    timestamp: 1_772_366_400,
    text: 'x'.repeat(20_000),
    lens: { slug: 'a1', handle: null, comments: 0, reactions: 7, commentOn: null },
  })
  // Of six addresses two remain: the stored file under its web address and one https link. Plain
  // http, a loopback host, a link with credentials and the repeated link are dropped.
  expect(read?.lens.media.map(({ url }) => url)).toEqual([
    `https://api.grove.storage/${'a'.repeat(16)}`,
    'https://a.example/1',
  ])
  // Each change alone is enough to refuse the post. The timestamp lies a day and one second ahead
  // of `now`.
  for (const change of [
    { id: 'a-1' },
    { isDeleted: true },
    { author: { address: '0x12' } },
    { timestamp: '2026-03-02T12:00:01Z' },
    { metadata: { __typename: 'ArticleMetadata' } },
  ])
    expect(toFeedItem({ ...post, ...change }, now)).toBeUndefined()
})
