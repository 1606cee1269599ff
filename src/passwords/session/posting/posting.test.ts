// Against the world's relay and the real contract.
import 'fake-indexeddb/auto'

import { randomBytes } from '@noble/hashes/utils.js'
import { toHex } from 'viem'
import { afterAll, afterEach, assert, describe, expect, onTestFinished, test, vi } from 'vitest'

import { lyingNode } from '#chains/testing/lyingNode.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { NOW, keysOf, testVault } from '#passwords/core/testing/testVault.ts'
import { testController } from '#passwords/testing/testController.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { confirmPosts } from './confirmPost.ts'
import { createBucketClient } from './createBucketClient.ts'
import { createRelayClient } from './createRelayClient.ts'
import { type RelayPostRequest, buildRelayPost, relayDomain } from './relayRequest.ts'

const world = await createWorld({ with: ['kovra'] })
const { origin } = await world.listen()
const [rpcUrl, relayUrl] = [`${origin}/x/monad-1`, `${origin}/x/kovra-relay/`]
const relay = world.feature('kovra')
// One world serves the whole file, so its chain keeps what earlier tests have posted.
await world.evm('monad')
afterAll(() => world.close())
afterEach(() => {
  // The tests turn these knobs on the one shared relay. Without the reset, an allowance of 0 would
  // make the next test's saves ask for payment.
  Object.assign(relay, { powBits: 12, allowance: Infinity, lies: false })
  vi.useRealTimers()
})

const keys = keysOf('alice')
/**
 * It has no storage key, so it can only read: its own `post` is refused.
 */
const read = createBucketClient({ rpcUrl })
/**
 * A random bucket of 32 bytes starts out empty, which keeps the counts right on a chain shared by
 * all tests.
 */
const newItem = (size = 9) => ({ bucket: bytesTo0x(randomBytes(32)), payload: randomBytes(size) })
const device = () => testController({ fetchFn: world.fetch }, { overrides: { rpcUrl, relayUrl } })

describe('the bucket client', () => {
  test('posts from the storage address, and reads back by block', async () => {
    await world.fund('monad', keys.storageAddress, '10')
    const client = createBucketClient({ rpcUrl, storageKey: keys.storageKey })
    const [small, other] = [newItem(), newItem()]
    // With `other` these make six items, the most that one transaction takes.
    const large = Array.from({ length: 5 }, () => ({ ...small, payload: randomBytes(16_640) }))
    const [first, second] = [await client.post([small]), await client.post([other, ...large])]
    const { counts, block } = await read.blockCounts([small.bucket, newItem().bucket, other.bucket])
    // Blocks are counted, not envelopes. The bucket of `small` got 1 + 5 envelopes, but the five
    // came in one transaction, so it counts 2. The bucket that nobody wrote to counts 0.
    expect(counts).toEqual([2, 0, 1])
    expect(block, 'the chain goes on meanwhile').toBeGreaterThanOrEqual(second.block)
    expect(await read.read(small.bucket, 0, 40)).toMatchObject([
      { ...small, ...first },
      ...large.map(() => second),
    ])
    // Starts at the second block and takes one block, which holds all five large items.
    expect(await read.read(small.bucket, 1, 1)).toHaveLength(5)

    await expect(read.post([small])).rejects.toThrow('this chain is read-only')
    await expect(client.post([])).rejects.toThrow('post 1–6 envelopes per transaction')
    await expect(client.post([newItem(0)])).rejects.toThrow('envelope size out of range')
  })

  test('reads a bucket of more blocks than the contract lists at once', async () => {
    await world.fund('monad', keys.storageAddress, '10')
    const client = createBucketClient({ rpcUrl, storageKey: keys.storageKey })
    const { bucket } = newItem()
    const blocks: number[] = []
    // Each post is awaited before the next, so the blocks are collected in the order in which the
    // bucket has to list them.
    for (let at = 0; at < 18; at++) blocks.push((await client.post([{ ...newItem(), bucket }])).block)
    const blocksRead = async (from: number, count: number) =>
      (await read.read(bucket, from, count)).map(({ block }) => block)
    expect(await blocksRead(0, 40)).toEqual(blocks)
    // Ends one short of the 18 blocks: the last one must not come along.
    expect(await blocksRead(0, 17)).toEqual(blocks.slice(0, 17))
  })

  test('fails on a node without the logs of a listed block, and copes without a finalized tag', async () => {
    const item = newItem()
    const { block } = await createRelayClient({ relayUrl, keys, read }).post([item])
    // The contract still lists the block, but the node gives no logs for it. Passing that on as an
    // empty result would hide a saved item, so the read has to fail.
    world.fault('monad-1', { on: 'eth_getLogs', result: [] })
    await expect(read.read(item.bucket, 0, 1)).rejects.toThrow('has no logs')
    world.fault('monad-1', { on: 'eth_getBlockByNumber', result: null })
    world.fault('monad-1', { on: 'eth_blockNumber', result: '0x64' })
    // 0x64 is block 100, and the first call gives 97: without the tag, a block three behind the
    // newest one is taken as final. The second call meets an ordinary node again and must have
    // reached the save's block.
    expect([await read.finalizedBlock(), (await read.finalizedBlock()) >= block]).toEqual([97, true])
  })
})

describe('the relay', () => {
  test('asks for more work once, and gets a new request', async () => {
    const sent: { nonce: string; key: string | null }[] = []
    const fetchFn: Fetch = (url, init) => {
      sent.push({
        ...JSON.parse(init?.body as string),
        key: new Headers(init?.headers).get('x-kovra-client'),
      })
      // Beyond luck for the first request, which shows no work at all.
      relay.powBits = sent.length === 1 ? 33 : 12
      // The client solves at most 22 bits and would give up at the 33 set above, so the refusal is
      // rewritten to ask for 12, which it can solve.
      return world
        .fetch(url, init)
        .then((answer) => (answer.status === 428 ? Response.json({ powBits: 12 }, { status: 428 }) : answer))
    }
    // With 0 bits the first counter, 0, already passes, so the first request carries no work.
    const client = createRelayClient({ relayUrl, keys, read, fetchFn, powBits: 0, clientKey: 'k' })
    const item = newItem()
    await client.post([item])
    // One block only: the refused request has posted nothing. The client key went along with both
    // tries.
    expect([await read.blockCount(item.bucket), sent.map(({ key }) => key)]).toEqual([1, ['k', 'k']])
    // The nonce is part of the signed message, so the second request needed a new signature and
    // its work was done for a new message.
    expect(sent[0]?.nonce).not.toBe(sent[1]?.nonce)
  })

  test('a save is found on another node where the first has stopped', async () => {
    // Two separate chains: what is posted to `others` never shows on `stopped`, so only a look at
    // the second one can confirm the item.
    const [stopped, others] = [memoryChain(), memoryChain()]
    const item = newItem()
    const posted = await others.post([item])
    expect(await confirmPosts({ ...stopped, others }, [[item]])).toEqual([posted])
  })

  test.each([
    ['another contract', { domain: relayDomain(143, `0x${'1'.repeat(40)}`) }, {}],
    ['other items', {}, { items: [{ bucket: newItem().bucket, payload: 'AA==' }] }],
    ['another time', {}, { ts: 2 }],
  ])('refuses a signature that was made for %s', async (_, signed, sent) => {
    // The first row changes the domain before the signing, the other two change the request after
    // it. Either way the signature covers another message than the one the relay puts together
    // from what it receives.
    const request = await buildRelayPost(keys, [newItem()], {
      bits: 0,
      ts: 1,
      rng: randomBytes,
      domain: relayDomain(),
      ...signed,
    })
    const answer = await world.fetch(`${relayUrl}v1/post`, {
      method: 'POST',
      body: JSON.stringify({ ...request, ...sent }),
    })
    expect(answer.status).toBe(401)
  })

  // Being asked for 0 bits, no more than were sent, brings no second try, and neither do 23, one
  // above the maximum of 22. A request for 1 bit is met once, but the following one for 2 is
  // final. A 200 whose block is text is no valid answer either, and status 0 stands for no answer
  // at all.
  test.each([
    [[Response.json({ powBits: 0 }, { status: 428 })], 428, 'the Kovra relay answered 428'],
    [[Response.json({ powBits: 23, error: 'work' }, { status: 428 })], 428, 'work'],
    [
      [1, 2].map((powBits) => Response.json({ powBits }, { status: 428 })),
      428,
      'the Kovra relay answered 428',
    ],
    [[new Response('<html>', { status: 502 })], 502, 'the Kovra relay answered 502'],
    [[Response.json({ tx: '0x1', block: '7' })], 200, 'the Kovra relay answered 200'],
    [[], 0, "couldn't reach the Kovra relay"],
  ])('has its refusals passed on, without further tries (%#)', async (answers, status, message) => {
    // Once the list is used up, a call fails as `fetch` does without a network. One try too many
    // would therefore show as status 0 instead of the expected one.
    const fetchFn = async () => answers.shift() ?? Promise.reject(new TypeError('Failed to fetch'))
    const posting = createRelayClient({ relayUrl, keys, read, fetchFn, powBits: 0 }).post([newItem()])
    await expect(posting).rejects.toMatchObject({ name: 'RelayError', status, message })
    // Nothing is left over, so the client made as many requests as the row has answers.
    expect(answers).toEqual([])
  })
})

describe('a session', () => {
  test('saves through the relay, also when its answer is lost, and another device recovers it all', async () => {
    const [phone, laptop] = [await device(), await device()]
    const parts = await phone.setUp()
    // The relay takes the post but its answer gets lost, so the phone has to find the save on
    // chain by itself.
    world.fault('kovra-relay', { acceptThenDrop: true })
    await phone.controller.saveEntry(null, { title: 'Bank', notes: 'x'.repeat(20_000) })
    // The laptop gets nothing from the phone but the recovery parts; the entry can reach it only
    // over the chain.
    await laptop.controller.recover({ ...parts, unlock: 'device' })
    await laptop.controller.sync()
    expect([laptop.titles(), await laptop.controller.relayHealth()]).toEqual([['Bank'], 'on'])
  })

  test('asks once whether to pay, for all waiting saves, and a yes holds until the lock', async () => {
    const { controller, state, setUp, titles } = await device()
    await setUp()
    await world.fund('monad', state().storageAddress ?? '', '10')
    // Out of allowance the relay refuses with 429, which the state holds as `relayLimit`.
    relay.allowance = 0
    expect(await controller.relayHealth()).toBe('off')
    // Not awaited one by one: all three have to be waiting when the question comes, and a single
    // answer must settle them.
    const saves = ['a', 'b', 'c'].map((title) => controller.saveEntry(null, { title }))
    await expect.poll(() => state().selfPay?.reason.code).toBe('relayLimit')
    controller.answerSelfPay(true)
    await Promise.all(saves)
    // Nobody answers a question here, so this would hang if the earlier yes no longer held.
    await controller.saveEntry(null, { title: 'd' })
    expect([titles(), state().selfPay]).toEqual([['a', 'b', 'c', 'd'], null])

    // A save of many times the size is not what the yes was about.
    const large = { title: 'e', notes: 'x'.repeat(20_000) }
    const refused = controller.saveEntry(null, large)
    await expect.poll(() => state().selfPay?.fee).toBeGreaterThan(60_000_000_000_000_000n)
    // After a no, the save fails with the relay's own refusal, the 429 that led to the question.
    controller.answerSelfPay(false)
    await expect(refused).rejects.toMatchObject({ status: 429 })
    const agreed = controller.saveEntry(null, large)
    // Waits until the fee is known, not just until the question is there.
    await expect.poll(() => state().selfPay?.fee).toBeTruthy()
    controller.answerSelfPay(true)
    await agreed
    // The yes to the large save covers a small one, too, so no question comes up.
    await controller.saveEntry(null, { title: 'f' })
    expect([titles(), state().selfPay]).toEqual([['a', 'b', 'c', 'd', 'e', 'f'], null])

    controller.lock()
    await controller.unlock()
    const save = controller.saveEntry(null, { title: 'g' })
    await expect.poll(() => state().selfPay).not.toBeNull()
    // Locking with the question open counts as a no: the save is rejected and the question is
    // taken away.
    controller.lock()
    await expect(save).rejects.toMatchObject({ status: 429 })
    expect(state().selfPay).toBeNull()
  })

  test('an import posts six logins at once, and pays for each by itself once the relay gives out', async () => {
    const fetchFn = vi.fn<Fetch>(world.fetch)
    const overrides = { rpcUrl, relayUrl }
    const { controller, state, setUp, titles } = await testController({ fetchFn }, { overrides })
    await setUp()
    // The rows are `10,p` to `30,p`, so every login has a name of its own and none is taken for
    // one already held.
    const [folderId, rows] = [state().folders[0]?.id, Array.from({ length: 21 }, (_, at) => `${at + 10},p`)]
    // `to` is exclusive, and every slice gets the header line again, since each is imported as a
    // file of its own.
    const importing = (from: number, to: number) =>
      controller.runImport(controller.previewImport(['name,password', ...rows.slice(from, to)].join('\n')), {
        folderId,
      })
    // Forgets the requests of the setup, so that only those of the import are counted.
    fetchFn.mockClear()
    expect(await importing(0, 13)).toMatchObject({ saved: 13, error: null })
    // Thirteen logins go out as 6 + 6 + 1.
    expect(fetchFn).toHaveBeenCalledTimes(3)

    await world.fund('monad', state().storageAddress ?? '', '10')
    relay.allowance = 0
    const paid = importing(13, 21)
    // A question without a fee. With no question open the value would be undefined, not null, so
    // this also waits for the question to appear.
    await expect.poll(() => state().selfPay?.fee).toBeNull()
    controller.answerSelfPay(true)
    expect(await paid).toMatchObject({ saved: 8, error: null })
    expect([titles().length, state().selfPay]).toEqual([21, null])
  })

  test('finds what another device has saved, also hours after the first node has stopped', async () => {
    // Goes into each request to the first node in place of its block tag. As `latest` it lets the
    // node follow the chain; a block number set later freezes it there.
    let stoppedAt = 'latest'
    // It answers as always, from the chain that it had then.
    const stop = (body: string) => body.replaceAll(/"(?:latest|finalized)"/g, `"${stoppedAt}"`)
    // These controllers get no `rpcUrl`, so their chain reads go through the global `fetch`, where
    // only the first node's requests are rewritten.
    vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
      world.fetch(url, url.endsWith('/monad-1') ? { ...init, body: stop(init.body) } : init),
    )
    onTestFinished(() => void vi.unstubAllGlobals())
    const [phone, laptop] = [
      await testController({ fetchFn: world.fetch }),
      await testController({ fetchFn: world.fetch }),
    ]
    await laptop.controller.recover({ ...(await phone.setUp()), unlock: 'device' })
    await laptop.controller.sync()
    // Must come after the laptop's sync and before the phone's save, so that the frozen node knows
    // the vault but not the new entry.
    stoppedAt = toHex(await read.finalizedBlock())
    await world.advance(3 * 3_600_000)
    // The world's clock and the page's move by the same three hours. Only `Date` is faked: real
    // timers have to go on, or the awaited requests and pauses would stall.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 3_600_000 })
    await phone.controller.saveEntry(null, { title: 'Bank' })
    await laptop.controller.sync()
    expect(laptop.titles()).toEqual(['Bank'])
  })

  test('keeps the recovery slot until a second node has it, too', async () => {
    // The second node claims a block count of 0 for every bucket, as one would that hasn't seen
    // the slot yet.
    const say = vi.fn<() => bigint>(() => 0n)
    const behind = lyingNode(world.fetch as never, { abi: MAIL_ABI, functionName: 'blockCount', say })
    vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
      url.endsWith('/monad-2') ? behind(url, init) : world.fetch(url, init),
    )
    onTestFinished(() => void vi.unstubAllGlobals())
    const posted = vi.fn<Fetch>(world.fetch)
    const { controller, state, prepare } = await testController({ fetchFn: posted })
    await prepare()
    // Not awaited yet: it can't finish before the second node tells the truth.
    const completing = controller.completeSetup()
    await expect.poll(() => posted.mock.settledResults.length).toBe(1)
    // Cleared after the relay has answered, so that the next call proves a look at the second node
    // made after the post.
    say.mockClear()
    await expect.poll(() => say.mock.calls.length).toBeGreaterThan(0)
    expect(state().pendingSlots).toBe(1)
    // From here on the second node answers truthfully, and the setup that was waiting completes.
    vi.stubGlobal('fetch', world.fetch)
    expect(await completing).toEqual({ recoveryLive: true })
  })

  test('saves nothing until the recovery slot is on chain, which a quiet sync retries without asking', async () => {
    const { controller, state, prepare } = await device()
    let questions = 0
    controller.subscribe(() => {
      // Runs at each change of the state, most of which bring no question.
      if (!state().selfPay) return
      questions++
      controller.answerSelfPay(false)
    })
    // Lasts until `mend` is called, through both the setup and the first sync.
    const mend = world.fault('kovra-relay', { ...FAULTS.dropped, times: Infinity })
    await prepare()
    expect(await controller.completeSetup()).toEqual({ recoveryLive: false })
    await controller.sync()
    // The one question came from `completeSetup`; the sync tried again without asking.
    expect([questions, state().recoveryError?.code, await controller.relayHealth()]).toEqual([
      1,
      'relayOffline',
      'unreachable',
    ])
    await expect(controller.saveEntry(null, { title: 'a' })).rejects.toMatchObject({
      name: 'RecoveryPendingError',
    })
    mend()
    await controller.sync()
    // The refused save has left no folder behind, and the slot that was kept went out with this
    // sync.
    expect(state()).toMatchObject({ recoveryLive: true, recoveryError: null, pendingSlots: 0, folders: [] })
  })
})

describe("the relay's word is read back from the bucket:", () => {
  /** A relay in front of a chain in memory, which always names block 999. */
  async function behindRelay(posts: boolean) {
    const chain = memoryChain()
    const fetchFn: Fetch = async (_, init) => {
      const { items } = JSON.parse(init?.body as string) as RelayPostRequest
      // Without this the relay claims a post that never happened; the answer is the same in both
      // cases.
      if (posts)
        await chain.post(
          items.map(({ bucket, payload }) => ({ bucket: bucket as Hex, payload: base64ToBytes(payload) })),
        )
      return Response.json({ tx: '0x1', block: 999 })
    }
    return { chain, ...(await testController({ chain, relay: true, fetchFn, now: () => NOW })) }
  }

  test('a recovery slot that it never posted is not live', async () => {
    vi.useFakeTimers()
    const { controller, state, prepare } = await behindRelay(false)
    await prepare()
    const completing = controller.completeSetup()
    // Moves the clock second by second until the session gives up on the relay, so the test
    // needn't know how long it looks for the slot.
    while (!state().selfPay && state().recoveryError === null) await vi.advanceTimersByTimeAsync(1000)
    controller.answerSelfPay(false)
    expect(await completing).toEqual({ recoveryLive: false })
    expect(state().recoveryError?.code).toBe('unconfirmed')
  })

  test('a recovery slot is live once its block is final, and a lock before that posts no second one', async () => {
    vi.useFakeTimers()
    const { chain, controller, state, prepare } = await behindRelay(true)
    // Holds the newest block back from being final: the slot is on chain but can't count as live
    // yet.
    chain.unfinal = 1
    await prepare()
    void controller.completeSetup()
    await vi.advanceTimersByTimeAsync(5000)
    controller.lock()
    await vi.advanceTimersByTimeAsync(20_000)
    // Posted once and still pending: the lock came before the block was final, so the profile
    // keeps the slot for the next unlock.
    expect([chain.logs.length, state().pendingSlots]).toEqual([1, 1])
    chain.unfinal = 0
    await controller.unlock()
    await vi.advanceTimersByTimeAsync(5000)
    // Later posts to other buckets are fine. A second log in the slot's own bucket would mean that
    // the unlock had posted it again.
    const [slot, ...others] = chain.logs
    expect([state().recoveryLive, others.some(({ bucket }) => bucket === slot?.bucket)]).toEqual([
      true,
      false,
    ])
  })

  test("a cutoff is set at the chain's block, so a removed member gains no time to write", async () => {
    // This relay names block 999 for every post. A cutoff taken from its word would leave Bob
    // writing until then.
    const { chain, controller, state, setUp, titles } = await behindRelay(true)
    await setUp()
    const [folder, bob] = [state().folders[0]?.id ?? '', testVault('bob', chain)]
    await controller.shareFolder(folder, bob.card, 'write')
    await bob.sync()
    await bob.acceptGrant(bob.pendingGrants()[0] ?? assert.fail(), controller.myCard().card)
    await bob.put(folder, { title: 'in time' })
    await controller.revokeMember(folder, bob.me)
    // Bob's vault writes straight to the chain and still holds the folder's key, so the write
    // lands; it is the reader who has to leave it out.
    await bob.put(folder, { title: 'late' })
    await controller.sync()
    expect(titles()).toEqual(['in time'])
  })
})
