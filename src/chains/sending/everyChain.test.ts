// The world's ledgers read what we sign with each chain's own library, and name it by that library's hash.

import 'fake-indexeddb/auto'

import { afterEach, describe, expect, test, vi } from 'vitest'

import { silenceIn } from '#app/i18n/Unanswered.ts'
import { COIN_ROWS, type CoinRow } from '#chains/testing/coinRows.ts'
import { landed } from '#chains/testing/landed.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { kvStore } from '#lib/kvStore.ts'

afterEach(async () => {
  vi.restoreAllMocks()
  await kvStore.clear()
})

type Deliver = () => Promise<Response>
const broken = () => Promise.reject(new TypeError('fetch failed'))

/** The servers that are asked first, where there are others. */
const FIRST_SERVER = /\/x\/(?:xrp|algorand-[13]|quantus-1)(?![\w-])/

/** A payer with 100 and a friend with 20, and a network whose broadcasts and other requests can be tampered with. */
async function setUp({ chain, token, address, balance, plan, broadcast, memo }: CoinRow) {
  const { world, account, friend, payer } = await phraseWallet()
  const withQuantus = async (one: typeof account) =>
    chain === 'quantus'
      ? { ...one, quantusAddress: (await payer.keyring.quantusAccountInfo(one.id)).address }
      : one
  const [from, to] = [address(await withQuantus(account)), address(await withQuantus(friend))]
  if (token) await world.fund(chain, from, '50')
  // In two parts, so that a payment of more than 60 joins coins.
  for (const [owner, amount] of [
    [from, '60'],
    [from, '40'],
    [to, '20'],
  ] as const)
    await world.fund(chain, owner, amount, token)

  const network = {
    isDown: false,
    onBroadcast: (deliver: Deliver) => deliver(),
    lostHash: '',
    /** What the first server takes for the chain. */
    fork: world,
  }
  const fetch: Fetch = async (url, init) => {
    if (network.isDown) return broken()
    const { fetch: answer } = FIRST_SERVER.test(url as string) ? network.fork : world
    const deliver = () => answer(url, init)
    const asked = `${url as string} ${typeof init?.body === 'string' ? init.body : ''}`
    if (network.lostHash && asked.includes(network.lostHash)) return new Response('<html>', { status: 404 })
    return broadcast.test(asked) ? network.onBroadcast(deliver) : deliver()
  }
  return {
    world,
    network,
    from,
    prepare: (amountText: string) => plan({ ...payer, fetch, to, amountText, memo: memo ?? '' }),
    own: async () => (await balance(from, world.fetch)).amount,
    received: async () => (await balance(to, world.fetch)).amount - 20,
    explored: async (hash: string) => (await world.fetch(`/x/explorer/${chain}/tx/${hash}`)).text(),
  }
}

const named = (row: CoinRow) => [`${row.chain} ${row.token ?? ''}`.trim(), row] as const

describe.each(COIN_ROWS.map(named))('%s', (_, row) => {
  test('is seen, sent once, and arrives under the hash that was told before the broadcast', async () => {
    const { network, prepare, own, received, explored } = await setUp(row)
    expect(await own()).toBe(100)

    let told: string | undefined
    network.onBroadcast = (deliver) => (told ? deliver() : broken())
    const pay = await prepare('62.5')
    const { hash } = await landed(await pay({ onProgress: (progress) => (told = progress.hash ?? told) }))
    expect(hash).toBe(told)
    expect(await landed(await pay())).toMatchObject({ hash })
    expect(await received()).toBe(62.5)
    expect(await explored(told ?? '')).toContain(row.memo ?? '62.5')
  })

  test('is paid once and never failed when the answer to its broadcast is lost', async () => {
    const { network, prepare, received } = await setUp(row)

    network.onBroadcast = (deliver) => deliver().then(broken)
    await landed(await (await prepare('1'))())

    // A browser repeats a request whose connection broke, and the node answers the repetition.
    network.onBroadcast = (deliver) => deliver().then(deliver)
    await landed(await (await prepare('2'))())

    let delivered: Promise<Response> | undefined
    network.onBroadcast = (deliver) => {
      network.isDown = true
      delivered ??= deliver()
      return broken()
    }
    const outcome = await (await prepare('4'))({ timeoutMs: 0 })
    if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
    await delivered
    expect(await outcome.checkStatus()).toBeUndefined()
    // Its window is long over, and a proxy answers in the node's place.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000)
    Object.assign(network, { isDown: false, onBroadcast: broken, lostHash: outcome.hash })
    expect((await outcome.checkStatus())?.is).not.toBe('unsent')
    network.lostHash = ''
    expect(await outcome.checkStatus()).toMatchObject({ is: 'done', hash: outcome.hash })
    expect(await received()).toBe(7)
  })

  if (!row.expires) return
  test('that no node got is unsure until its window has closed', async () => {
    const { network, prepare, received } = await setUp(row)
    network.onBroadcast = broken
    const outcome = await (await prepare('3'))({ timeoutMs: 0 })
    if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
    expect(await outcome.checkStatus()).toBeUndefined()

    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000)
    expect(await outcome.checkStatus()).toMatchObject({ is: 'unsent', error: { code: 'expired' } })
    expect(await received()).toBe(0)
  })
})

test.each(COIN_ROWS.filter(({ chain }) => ['xrp', 'algorand', 'quantus'].includes(chain)).map(named))(
  '%s that landed is not called expired by one server on a fork',
  async (_, row) => {
    const { network, prepare, received } = await setUp(row)
    const { world: fork } = await setUp(row)
    let delivered: Promise<Response> | undefined
    network.onBroadcast = (deliver) => {
      network.isDown = true
      delivered ??= deliver()
      return broken()
    }
    const outcome = await (await prepare('5'))({ timeoutMs: 0 })
    if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
    await delivered
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000)
    Object.assign(network, { isDown: false, onBroadcast: broken, fork })
    expect(await outcome.checkStatus()).toMatchObject({ is: 'done', hash: outcome.hash })
    expect(await received()).toBe(5)
  },
)

// The first payment of a Starknet account is two transactions.
test.each(COIN_ROWS.filter(({ chain }) => chain !== 'starknet').map(named))(
  '%s is done when a block has it, not when a node does',
  async (_, row) => {
    const { world, prepare, received } = await setUp(row)
    const pay = await prepare('5')
    await world.mining(row.chain, false)
    const outcome = await pay(row.slowBlocks ? {} : { timeoutMs: 0 })
    if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
    expect(outcome.onItsWay).toBe(row.slowBlocks)
    expect(await outcome.checkStatus()).toBeUndefined()
    await world.mining(row.chain, true)
    expect(await outcome.checkStatus()).toMatchObject({ is: 'done', hash: outcome.hash })
    expect(await received()).toBe(5)
  },
)

test.each(COIN_ROWS.map(named))('%s is paid from a device whose clock is an hour slow', async (_, row) => {
  const { world, prepare, received } = await setUp(row)
  await world.advance(3_600_000)
  await landed(await (await prepare('5'))())
  expect(await received()).toBe(5)
})

test.each(COIN_ROWS.filter(({ failsInBlock }) => failsInBlock).map(named))(
  '%s that a node takes and a block turns down is not called sent',
  async (_, row) => {
    const { world, prepare, received } = await setUp(row)
    const pay = await prepare('5')
    world.failNext(row.chain)
    expect(await pay()).toMatchObject({ is: 'reverted' })
    expect(await received()).toBe(0)
  },
)

// The last one: what it leaves refused would hold up payments of the others.
const refusals = COIN_ROWS.filter((row) => row.refusal && !row.token)

/** The next review comes by itself there, once the refused payment has expired. */
const WAITS = ['tron', 'algorand']

test('what a node refused and publishes later never lands beside the next payment', async () => {
  const received = refusals.map(async (row) => {
    const { world, network, prepare, received: sum, from } = await setUp(row)
    const kept: Deliver[] = []
    network.onBroadcast = async (deliver) => {
      kept.push(deliver)
      const [status, answer] = row.refusal ?? [503, {}]
      return Response.json(answer, { status })
    }
    expect(await (await prepare('5'))()).toMatchObject({ error: expect.any(Error) })
    network.onBroadcast = (deliver) => deliver()
    // The next payment would rather take a larger coin.
    await world.fund(row.chain, from, '80')
    const next = await prepare('7').catch(silenceIn)
    if (typeof next === 'function') await landed(await next())
    await Promise.all(kept.map((publish) => publish()))
    return [row.chain, await sum()] as const
  })
  expect(Object.fromEntries(await Promise.all(received))).toEqual(
    Object.fromEntries(refusals.map(({ chain }) => [chain, WAITS.includes(chain) ? 5 : 7])),
  )
})
