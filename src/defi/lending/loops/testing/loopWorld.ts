/*
 * Builds the simulated world that loop tests work in and hands out accounts able to open, close
 * and inspect loops there. Calling loopWorld also registers a beforeEach hook, so it belongs at
 * the top level of a test file, not inside a test. looper gives an account with signer and
 * readers; neverlander builds on it, adds MON and brings its own way to open. Sequences go through
 * run, which fails the test unless the sending ends as planned.
 */
import { type Address, erc20Abi } from 'viem'
import { readContract } from 'viem/actions'
import { beforeEach, expect, vi } from 'vitest'

import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import { fetchLoopSnapshot } from '#defi/lending/loops/markets/fetchLoopDocuments.ts'
import { revokeLoopPermissions } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { readNeverlandPosition } from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { lendLoopRef, readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { confirmPlan } from '#defi/lending/loops/send/confirmPlan.ts'
import { lendOpen } from '#defi/lending/loops/send/lendSequences.ts'
import type { LoopSequence } from '#defi/lending/loops/send/LoopSequence.ts'
import { neverlandOpen } from '#defi/lending/loops/send/neverlandSequences.ts'
import { type LoopSigner, quoteLoopFee } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { found, lendingWorld } from '#defi/lending/markets/testing/testLender.ts'

export async function loopWorld() {
  const { world, someoneWith } = await lendingWorld('loopsMorpho', 'loopsEuler', 'loopsNeverland')
  const { markets, lsts } = await fetchLoopSnapshot('http://world', world.fetch)
  const marketOf = (symbol: string) => found(markets.find(({ collateral }) => collateral.symbol === symbol))

  beforeEach(() => {
    // A new map for each test, so loop records of one can't reach the next. getItem answers null
    // for a missing key, as in a browser.
    const stored = new Map<string, string>()
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: stored.set.bind(stored),
      removeItem: stored.delete.bind(stored),
    })
    // Vitest runs a function returned from beforeEach after the test.
    return () => vi.unstubAllGlobals()
  })

  async function looper(symbol: string, holds: Record<string, string> = {}) {
    const market = marketOf(symbol)
    const { lender, address: owner, client } = await someoneWith(holds)
    const signer: LoopSigner = { ...lender, owner }
    const context = { client, io: { fetch: world.fetch } }
    const run = async <Plan>(sequence: LoopSequence<Plan>) => {
      const plan = await sequence.plan()
      // The fee is quoted for the calls of this very plan, and its upper bound goes along to
      // confirmPlan.
      const fee = await quoteLoopFee(signer, sequence.send(plan).calls)
      expect(await confirmPlan(signer, sequence, plan, undefined, fee?.most)).toMatchObject({
        is: 'done',
        leftover: false,
        deal: { breach: undefined },
      })
      return plan
    }
    /** The key ring refuses the nth signature from now, or that and all after it. */
    const refusing = (nth: number, andLater = false): LoopSigner => {
      // The count starts anew with each call of refusing and goes up before it is compared. With
      // refusing(3, true) signatures 1 and 2 pass while 3, 4 and so on fail; without the flag 4
      // would pass again.
      let count = 0
      const signEvmTransaction: LoopSigner['keyring']['signEvmTransaction'] = (...args) =>
        ++count === nth || (andLater && count > nth)
          ? Promise.reject(new Error('no'))
          : signer.keyring.signEvmTransaction(...args)
      return { ...signer, keyring: { signEvmTransaction } }
    }
    return {
      market,
      owner,
      client,
      signer,
      context,
      run,
      refusing,
      open: (kind: LoopKind, leverage = 4, equity = 1_000) =>
        lendOpen(owner, { market, kind, leverage, equity }, context),
      loops: () => readLendLoops(owner, markets, client),
      granted: () => revokeLoopPermissions(client, owner, lendLoopRef(market)),
      holds: ({ address }: { address: string }) =>
        readContract(client, {
          abi: erc20Abi,
          address: address as Address,
          functionName: 'balanceOf',
          args: [owner],
        }),
    }
  }

  async function neverlander(symbol: string, mon = '1000') {
    const person = await looper(symbol)
    const { owner, client } = person
    await world.fund('monad', owner, mon)
    return {
      ...person,
      // Has to come after the spread, as it replaces the open of looper.
      open: (kind: LoopKind, equity = 500, market = person.market) =>
        neverlandOpen(owner, { market, kind, equity, leverage: 5, borrowShare: 0.5 }, lsts, client),
      read: () => readNeverlandPosition(client, owner, person.market),
    }
  }

  return { world, markets, lsts, marketOf, looper, neverlander }
}
