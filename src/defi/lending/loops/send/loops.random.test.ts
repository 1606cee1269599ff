import 'fake-indexeddb/auto'

import type { Address } from 'viem'
import { expect, test } from 'vitest'

import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { readLeftovers } from '#defi/lending/loops/positions/readLeftovers.ts'
import { readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { loopWorld } from '#defi/lending/loops/testing/loopWorld.ts'
import { randomOf } from '#lib/randomOf.ts'

import { confirmPlan } from './confirmPlan.ts'
import { lendClose, lendOpen, lendRepay } from './lendSequences.ts'
import type { LoopSequence } from './LoopSequence.ts'
import { neverlandClose, neverlandOpen, neverlandRepay } from './neverlandSequences.ts'
import { type LoopSigner, sendPermissionCalls } from './sendLoopCalls.ts'

// `FROM=12 RUNS=1 npx vitest run loops.random` repeats a seed.
const RUNS = Number(process.env['RUNS'] ?? 4)
const FROM = Number(process.env['FROM'] ?? 0)

const { world, markets, lsts, marketOf, neverlander } = await loopWorld()
const KINDS: Readonly<Record<string, readonly LoopKind[]>> = {
  shMON: ['max-loop', 'borrow-back', 'stack'],
  gMON: ['max-loop', 'borrow-back', 'stack'],
  aprMON: ['max-loop'],
  yUSD: ['stable-loop'],
}

test.each(Array.from({ length: RUNS }, (_, at) => FROM + at))(
  'whatever loops were opened can be seen and closed, and nothing stays allowed: seed %d',
  async (seed) => {
    const random = randomOf(seed)
    const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item
    const { owner, client, signer, refusing, context } = await neverlander('shMON', '3000')
    for (const symbol of ['WMON', 'USDC']) await world.fund('monad', owner, '3000', symbol)
    const curve = world.feature('loopsNeverland').curve()
    const kyber = world.feature('loopsEuler').kyber()
    await curve.write('setDiscount', [5n])
    await kyber.write('setMargin', [5n])

    const isLent = (market: LoopMarket) => market.exec?.adapter !== 'neverland'
    /** Some sends are cut off at any of their signatures, with or without a chance to clean up. */
    const mostly = (): LoopSigner =>
      random() < 0.3 ? refusing(1 + Math.floor(random() * 4), random() < 0.5) : signer
    const attempt = async <Plan>(sequence: LoopSequence<Plan>) => {
      const plan = await sequence.plan()
      const ended = await confirmPlan(mostly(), sequence, plan)
      return ended.is === 'done' || (await confirmPlan(signer, sequence, await sequence.plan())).is === 'done'
    }

    const opened = new Set<string>()
    for (let left = 1 + Math.floor(random() * 3); left > 0; left--) {
      const symbol = oneOf(Object.keys(KINDS))
      const market = marketOf(symbol)
      const chosen = {
        market,
        kind: oneOf(KINDS[symbol] ?? []),
        equity: 20 + Math.floor(random() * 300),
        leverage: 1.5 + random() * 5,
        borrowShare: random() * 0.8,
      }
      const sequence = isLent(market)
        ? attempt(lendOpen(owner, chosen, context))
        : attempt(neverlandOpen(owner, chosen, lsts, client))
      expect(await sequence, JSON.stringify({ symbol, ...chosen, market: undefined })).toBe(true)
      opened.add(market.id)
    }
    // The staking tokens fall, some below what was borrowed on them, and the snapshot is gone.
    await curve.write('setDiscount', [BigInt(Math.floor(random() * 4_000))])
    await kyber.write('setMargin', [BigInt(Math.floor(random() * 6_000))])
    const held = async () => [
      ...(await readLendLoops(owner, [], client)),
      ...(await readNeverlandLoops(owner, [], client)),
    ]
    const inOrder = (await held()).toSorted(() => random() - 0.5)
    expect(new Set(inOrder.map(({ market }) => market.id))).toEqual(opened)

    for (const { market } of inOrder) {
      const ways = [true, false].toSorted(() => random() - 0.5)
      const close = (all: boolean) =>
        isLent(market)
          ? attempt(lendClose(owner, market, all ? 'all-to-debt' : 'repay-keep', context))
          : attempt(neverlandClose(owner, market, all ? 'instant-all-mon' : 'repay-keep-lst', client))
      const isClosed = async (all = true) => close(all).catch(() => false)
      const repayAndClose = async () =>
        (await (isLent(market)
          ? attempt(lendRepay(owner, market, context))
          : attempt(neverlandRepay(owner, market, client)))) && isClosed()
      expect(
        (await isClosed(ways[0])) || (await isClosed(ways[1])) || (await repayAndClose()),
        market.id,
      ).toBe(true)
    }
    expect(await held()).toEqual([])
    const leftovers = () => readLeftovers(signer.chain, owner as Address, markets)
    await sendPermissionCalls(signer, (await leftovers()) ?? [])
    expect(await leftovers()).toEqual([])
  },
  120_000,
)
