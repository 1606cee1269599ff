import 'fake-indexeddb/auto'

import { beforeEach, expect, test, vi } from 'vitest'

import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { fetchLoopSnapshot } from '#defi/lending/loops/markets/fetchLoopDocuments.ts'
import { readBasis } from '#defi/lending/loops/positions/loopRecords.ts'
import { readLeftovers } from '#defi/lending/loops/positions/readLeftovers.ts'
import { readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { loadPqAccount } from '#pq/account/loadPqAccount.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'

import { confirmPlan } from './confirmPlan.ts'
import type { LoopSequence } from './LoopSequence.ts'
import { lendClose, lendOpen, loopContext } from './lendSequences.ts'
import { neverlandClose, neverlandOpen } from './neverlandSequences.ts'
import { quoteLoopFee } from './sendLoopCalls.ts'

const { owner, world } = pqWorld({ with: ['pqAccounts', 'loopsMorpho', 'loopsNeverland'] })

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: stored.set.bind(stored),
    removeItem: stored.delete.bind(stored),
  })
})

async function looper(at: 0 | 1) {
  const { address, ...me } = await owner(at)
  await world().fund('monad', address, '1000', 'USDC')
  const signer = { ...me, owner: address, chain: lendChain(), pq: me.keyring }
  const { markets } = await fetchLoopSnapshot('http://world', world().fetch)
  const market = markets.find(({ collateral }) => collateral.symbol === 'yUSD')
  if (!market) throw new Error('There is no such market')
  const open = lendOpen(address, { market, kind: 'stable-loop', leverage: 4, equity: 900 }, loopContext(true))
  return { address, me, signer, markets, market, open }
}

test('a loop opens and closes from the post-quantum account, with one operation each', async () => {
  const { address, me, signer, markets, market, open } = await looper(0)
  const plan = await open.plan()
  expect(plan.calls.length).toBeGreaterThan(1)
  const fee = await quoteLoopFee(signer, plan.calls)
  const most = fee?.most ?? 0n
  expect(await confirmPlan(signer, open, plan, undefined, most / 2n)).toMatchObject({ is: 'unsent' })
  expect(await confirmPlan(signer, open, plan, undefined, most)).toMatchObject({
    is: 'done',
    leftover: false,
    deal: { breach: undefined, changes: [{ by: -plan.deposit }] },
  })
  expect(await readLendLoops(address, markets)).toMatchObject([{ market: { id: market.id } }])
  expect(readBasis(address, market.id)).toMatchObject({ deposited: 900 })

  const close = lendClose(address, market, 'all-to-debt', loopContext(true))
  await world().mining('monad', false)
  const early = await confirmPlan({ ...signer, timeoutMs: 300 }, close, await close.plan())
  // A router that pays nothing once it is in a block.
  const engine = await world().evm('monad')
  const code = await engine.ask<string>('eth_getCode', [LOOP_ROUTERS.morpho, 'latest'])
  await engine.ask('anvil_setCode', [LOOP_ROUTERS.morpho, '0x00'])
  await world().mining('monad', true)
  await world().mine('monad')
  await engine.ask('anvil_setCode', [LOOP_ROUTERS.morpho, code])
  expect(early.is === 'unsure' && (await early.checkStatus())).toMatchObject({
    is: 'done',
    deal: { breach: { is: 'paidLess' } },
  })

  expect(await confirmPlan(signer, close, await close.plan())).toMatchObject({
    is: 'done',
    deal: { breach: undefined },
  })
  expect(await readLendLoops(address, markets)).toEqual([])
  expect(await readLeftovers(lendChain(), address, markets)).toEqual([])
  expect(await loadPqAccount(me)).toMatchObject({ hotUses: 3 })
})

test('a loop that lands when its screen is gone is booked by the next look, unless it reverted', async () => {
  const { address, signer, markets, market, open } = await looper(1)
  const engine = await world().evm('monad')
  const router = LOOP_ROUTERS.morpho
  const code = await engine.ask<string>('eth_getCode', [router, 'latest'])
  const bookedAfter = async (codeInBlock: string) => {
    const plan = await open.plan()
    await world().mining('monad', false)
    expect(await confirmPlan({ ...signer, timeoutMs: 300 }, open, plan)).toMatchObject({ is: 'unsure' })
    await engine.ask('anvil_setCode', [router, codeInBlock])
    await world().mining('monad', true)
    await world().mine('monad')
    await engine.ask('anvil_setCode', [router, code])
    expect(await readLeftovers(lendChain(), address, markets)).toEqual([])
    return readBasis(address, market.id)?.deposited
  }
  expect(await bookedAfter('0xfe')).toBeUndefined()
  // It is said once that the first one reverted.
  expect(await confirmPlan(signer, open, await open.plan())).toMatchObject({ is: 'unsent' })
  expect(await bookedAfter(code)).toBe(900)
})

test('the fee that the account pays itself breaks no terms in MON', async () => {
  const { address, signer } = await looper(0)
  await world().fund('monad', address, '500')
  const { markets, lsts } = await fetchLoopSnapshot('http://world', world().fetch)
  const market = markets.find(({ collateral }) => collateral.symbol === 'shMON')
  if (!market) throw new Error('There is no such market')
  const chosen = { market, kind: 'max-loop', leverage: 4, equity: 100 } as const
  const run = async <Plan>(sequence: LoopSequence<Plan>) => {
    const plan = await sequence.plan()
    const fee = await quoteLoopFee(signer, sequence.send(plan).calls)
    return confirmPlan(signer, sequence, plan, undefined, fee?.most)
  }
  const kept = { is: 'done', deal: { breach: undefined, changes: expect.anything() } }
  expect(await run(neverlandOpen(address, chosen, lsts, undefined, true))).toMatchObject(kept)
  expect(await run(neverlandClose(address, market, 'instant-all-mon'))).toMatchObject(kept)
})
