// A tab dies at each request of a buy in turn; then two new tabs resume it at once.

import 'fake-indexeddb/auto'

import { AsyncLocalStorage } from 'node:async_hooks'

import { expect, test, vi } from 'vitest'

import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { buying } from '#near/testing/buying.ts'
import { yocto } from '#near/testing/onNear.ts'

import { isOpenNearBuy } from './core/nearBuyRecord.ts'
import { finishIntentsBuy } from './finishIntentsBuy.ts'
import { startIntentsBuy } from './startIntentsBuy.ts'
import { dismissBuy, readUnfinishedBuys } from './unfinishedBuys.ts'

interface Cut {
  /** Which request is the tab's last. */
  readonly at: number
  /** For a broadcast: it reaches the node, and only the answer is lost. */
  readonly arrives: boolean
}

const BROADCAST = /broadcast_tx_commit|sendTransaction/
const never = new Promise<never>(() => undefined)
const doomedTab = new AsyncLocalStorage<{ fetch: typeof fetch; isDead: () => boolean }>()

/** Web Locks as a browser has them after a reload: those of the dead tab are gone. */
function freshLocks() {
  const held = new Map<string, Promise<unknown>>()
  type Work = (lock: object | null) => unknown
  const request = async (name: string, ...rest: [Work] | [object, Work]) => {
    if (doomedTab.getStore()?.isDead()) return never
    const work = rest.at(-1) as Work
    if (rest.length === 2 && held.has(name)) return work(null)
    while (held.has(name)) await held.get(name)
    const running = Promise.resolve({})
      .then(work)
      .finally(() => held.delete(name))
    held.set(
      name,
      running.catch(() => undefined),
    )
    return running
  }
  const query = async () => ({ held: [...held.keys()].map((name) => ({ name })) })
  vi.stubGlobal('navigator', { locks: { request, query } })
}

async function setUp() {
  const on = await buying('1')
  const { world, signer, me, held, defi, orders } = on
  vi.stubGlobal('fetch', ((...request) =>
    (doomedTab.getStore()?.fetch ?? world.fetch)(...request)) as typeof fetch)

  /** Answers with the request at which the tab died; with nothing when the buy ended first. */
  async function buyUntil({ at, arrives }: Cut, tokenId: string) {
    const reviewed = await on.review(tokenId)
    let die: ((lastRequest: string) => void) | undefined
    const death = new Promise<string>((resolve) => (die = resolve))
    let asked = 0
    const dying: typeof fetch = async (url, init) => {
      if (++asked < at) return world.fetch(url, init)
      if (asked > at) return never
      if (arrives) await world.fetch(url, init)
      die?.(typeof init?.body === 'string' ? init.body : 'a GET')
      return never
    }
    freshLocks()
    const buy = doomedTab.run({ fetch: dying, isDead: () => asked >= at }, async () => {
      const start = await startIntentsBuy(signer, reviewed)
      if (start.is !== 'started') throw start.error
      await on.deliver()
      await finishIntentsBuy(signer, start.record.depositAddress)
      return undefined
    })
    return Promise.race([death, buy])
  }

  async function resumeInTwoTabs(tokenId: string) {
    freshLocks()
    await on.deliver()
    const [found] = await readUnfinishedBuys(me, tokenId)
    if (!found) return undefined
    // A deposit that never left is waited for until its deadline.
    const isLost = found.whereabouts === 'unconfirmed' && orders.at(-1)?.deposited === 0n
    if (isLost) vi.setSystemTime(Date.now() + 48 * 3_600_000)
    await Promise.all([1, 2].map(() => finishIntentsBuy(signer, found.record.depositAddress)))
    vi.useRealTimers()
    if (!isOpenNearBuy(found.record)) await dismissBuy(me, found)
    expect(await readUnfinishedBuys(me, tokenId)).toEqual([])
    return found.whereabouts
  }

  let launches = 0
  return async function cutAndResume(cut: Cut) {
    const tokenId = defi.launch({
      symbol: `T${launches++}`,
      name: 'Test',
      version: 1,
      taxPips: 0,
      quoteToken: WRAP_NEAR,
      quoteReserve: yocto('1000000'),
    })
    const nearHeld = () => Number(held('near') + held(WRAP_NEAR)) / 1e24
    const [nearBefore, ordersBefore] = [nearHeld(), orders.length]
    const lastRequest = await buyUntil(cut, tokenId)
    const told = await resumeInTwoTabs(tokenId)
    const paid = orders.slice(ordersBefore).reduce((sum, { deposited }) => sum + deposited, 0n)
    // In deliveries of 9.95 NEAR; the pool sells 990 tokens for one NEAR.
    const [asNear, asToken] = [nearHeld() - nearBefore, Number(held(tokenId)) / 990e18].map((near) =>
      Math.abs(Math.round((near / 9.95) * 100) / 100),
    )
    return {
      lastRequest,
      story: `${told ?? 'no card'}: paid ${paid / 1_000_000n}, NEAR ${asNear}, token ${asToken}`,
    }
  }
}

test(
  'wherever a buy is cut, no value is lost, nothing is done twice, and its card tells the truth',
  { timeout: 240_000 },
  async () => {
    const cutAndResume = await setUp()
    const stories = new Set<string>()
    for (let at = 1; ; at++) {
      const { lastRequest, story } = await cutAndResume({ at, arrives: false })
      stories.add(story)
      if (lastRequest === undefined) break
      if (BROADCAST.test(lastRequest)) stories.add((await cutAndResume({ at, arrives: true })).story)
    }
    expect([...stories].toSorted()).toEqual([
      'arrived: paid 20, NEAR 0, token 1',
      'bought: paid 20, NEAR 0, token 1',
      'bridging: paid 20, NEAR 0, token 1',
      'no card: paid 0, NEAR 0, token 0',
      'no card: paid 20, NEAR 0, token 1',
      'notBought: paid 20, NEAR 1, token 0',
      'unconfirmed: paid 0, NEAR 0, token 0',
      'unconfirmed: paid 20, NEAR 0, token 1',
      'unknown: paid 20, NEAR 1, token 0',
      'unpaid: paid 0, NEAR 0, token 0',
    ])
  },
)
