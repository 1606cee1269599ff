/*
 * Opens, grows, repays and closes leveraged loops in a simulated world and checks what the chain,
 * the wallet and the stored records say afterwards. Tests take an account from someone() and build
 * a sequence such as loopOf(...). They either pass it to run, which plans, sends and checks it, or
 * call plan() and confirmPlan themselves to see a refusal. The world is shared by the tests, so a
 * changed discount or price source outlasts the test that set it unless it is put back.
 */
import 'fake-indexeddb/auto'

import { type Address, parseAbi } from 'viem'
import { getBalance, readContract } from 'viem/actions'
import { expect, onTestFinished, test, vi } from 'vitest'

import { evmClient } from '#chains/evm/evmClient.ts'
import { readPayments } from '#chains/payments.ts'
import { withLiar } from '#chains/testing/withLiar.ts'
import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { CURVE_ABI, NEVERLAND_ABI } from '#defi/lending/loops/markets/loopAbis.ts'
import { readLeftovers } from '#defi/lending/loops/positions/readLeftovers.ts'
import { clearBasis, readBasis, recordBasis } from '#defi/lending/loops/positions/loopRecords.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { loopWorld } from '#defi/lending/loops/testing/loopWorld.ts'
import { contractAt } from '#world/evm/place.ts'

import { confirmPlan } from './confirmPlan.ts'
import type { ChosenLoop } from './LoopSequence.ts'
import { neverlandClose, neverlandOpen, neverlandRepay } from './neverlandSequences.ts'
import { sendPermissionCalls } from './sendLoopCalls.ts'

// Neverland keeps one debt for all loops of an account.

const SLOW = 120_000
const { world, markets, lsts, marketOf, neverlander } = await loopWorld()
const [shMON, gMON] = [marketOf('shMON'), marketOf('gMON')]

async function someone() {
  const person = await neverlander('shMON')
  const { owner, client, signer, run } = person
  // Unless told otherwise, 100 MON at leverage 5, which makes a position of about 500 with about
  // 400 of it borrowed.
  const loopOf = (chosen: Partial<ChosenLoop>) =>
    neverlandOpen(
      owner,
      { market: shMON, kind: 'max-loop', equity: 100, leverage: 5, ...chosen },
      lsts,
      client,
    )
  return {
    ...person,
    loopOf,
    mon: () => getBalance(client, { address: owner }),
    held: () => readNeverlandLoops(owner, markets, client),
    leftovers: () => readLeftovers(signer.chain, owner, markets),
    // run returns the plan it confirmed, so callers can compare the promised minMon and lstKept
    // with what arrived.
    close: (market: typeof shMON, mode: 'instant-all-mon' | 'repay-keep-lst') =>
      run(neverlandClose(owner, market, mode, client)),
  }
}

test.each([
  [[shMON, gMON], 'instant-all-mon'],
  [[gMON, shMON], 'repay-keep-lst'],
] as const)(
  'of two loops in different coins each shows what it borrowed, and both close: %#',
  async (order, mode) => {
    const { run, loopOf, held, mon, close, leftovers } = await someone()
    await run(loopOf({ leverage: 6 }))
    await run(loopOf({ market: gMON, leverage: 3 }))
    const loops = await held()
    // Leverage 6 on 100 borrows close to 500 and leverage 3 close to 200. The account has a single
    // debt, so share is the part of it that belongs to one loop, here 496 and 199 after rounding.
    expect(loops.map(({ position }) => Math.round(Number(position.share) / 1e18))).toEqual([496, 199])
    // Health belongs to the account, not to a loop, so both show the identical number.
    expect(loops[0]?.position.healthFactor).toBe(loops[1]?.position.healthFactor)

    const before = await mon()
    const first = await close(order[0], mode)
    expect(await held()).toMatchObject([{ market: { id: order[1].id } }])
    const second = await close(order[1], mode)
    // What is sold comes back, but for half a percent and the fees of two closings.
    const back = Number(first.minMon + second.minMon + first.lstKept + second.lstKept) / 1e18
    // 200 MON went in over both loops, so less than 15 may be lost. Coins that are kept count one
    // to one with MON here.
    expect(back).toBeGreaterThan(185)
    expect(Number((await mon()) - before) / 1e18).toBeGreaterThan(
      Number(first.minMon + second.minMon) / 1e18 - 1,
    )
    expect([await held(), await leftovers()]).toEqual([[], []])
  },
  SLOW,
)

test(
  'a safer loop opens beside a riskier one, and one that would endanger both is refused before anything is paid',
  async () => {
    const { run, loopOf, mon, held } = await someone()
    await run(loopOf({ leverage: 6 }))
    // Same market as before, so the existing loop grows instead of a second one appearing.
    // Together about 700 is borrowed on 200 put in, a leverage near 4.5.
    await run(loopOf({ leverage: 3 }))
    expect(await held()).toHaveLength(1)
    const before = await mon()
    // plan() itself rejects, before a signature is asked for, hence the balance below is equal to
    // the last wei.
    await expect(loopOf({ leverage: 40 }).plan()).rejects.toMatchObject({ code: 'thin-health' })
    expect(await mon()).toBe(before)
  },
  SLOW,
)

test(
  'what the router would refuse costs nothing, and what an interrupted opening delegated can be withdrawn',
  async () => {
    const { signer, refusing, loopOf, mon, leftovers } = await someone()
    const curve = world.feature('loopsNeverland').curve()
    await curve.write('setDiscount', [90n])
    const sequence = loopOf({})
    const plan = await sequence.plan()
    const before = await mon()
    // Now the staking token costs more than the plan allows.
    await curve.write('setDiscount', [0n])
    expect(await confirmPlan(signer, sequence, plan)).toMatchObject({
      is: 'unsent',
      error: { code: 'would-revert' },
    })
    expect(await mon()).toBe(before)

    // Two signatures succeed, the third and those after it fail. With the later ones refused too,
    // a permission already granted can't be taken back in the same run, so it is reported as left
    // over.
    expect(await confirmPlan(refusing(3, true), sequence, await sequence.plan())).toMatchObject({
      is: 'unsent',
      error: { message: 'leftover permission' },
    })
    const calls = await leftovers()
    expect(calls).toHaveLength(1)
    expect(await sendPermissionCalls(signer, calls ?? [])).toMatchObject({ is: 'done' })
    expect(await leftovers()).toEqual([])
  },
  SLOW,
)

test(
  'without the snapshot a loop is shown and closes, also on a device whose clock is slow',
  async () => {
    const { owner, client, run, loopOf } = await someone()
    await run(loopOf({}))
    expect(await readPayments()).toContainEqual(
      expect.objectContaining({ payer: owner, use: 'deposit', amount: 100 }),
    )
    // With an empty market list the market has to be put together without the snapshot. Its
    // fairPrice is then 0, and closing has to work without one.
    const [loop] = await readNeverlandLoops(owner, [], client)
    expect(loop?.market).toMatchObject({ id: shMON.id, fairPrice: 0 })
    // An hour behind. Only Date is faked, so timers used for waiting still run.
    vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    await run(neverlandClose(owner, loop?.market ?? shMON, 'instant-all-mon', client))
    expect(await readNeverlandLoops(owner, [], client)).toEqual([])
  },
  SLOW,
)

test(
  'a loop whose coin sells below its debt says what is missing, and closes once that is repaid from the wallet',
  async () => {
    const { owner, client, run, loopOf, close, mon, held, leftovers } = await someone()
    await run(loopOf({ leverage: 13 }))
    const curve = world.feature('loopsNeverland').curve()
    await curve.write('setDiscount', [900n])
    onTestFinished(async () => {
      await curve.write('setDiscount', [10n])
    })
    const short = { code: 'sale-short', message: expect.stringMatching(/: \d\d\.\d+ MON are missing/) }
    await expect(close(shMON, 'instant-all-mon')).rejects.toMatchObject(short)
    // Keeping the coins doesn't help, because enough of them must still be sold to repay the debt.
    await expect(close(shMON, 'repay-keep-lst')).rejects.toMatchObject(short)

    // What lies in the wallet as WMON is used first.
    await world.fund('monad', owner, '10', 'WMON')
    const before = await mon()
    const { repaid } = await run(neverlandRepay(owner, shMON, client))
    // With 10 WMON used up first, the native balance falls by 10 less than was repaid: repaying 40
    // would take 30 from it, and 30 - 40 = -10. Network fees have to fit in the tolerance of half
    // a MON.
    expect(Number(before - (await mon()) - repaid) / 1e18).toBeCloseTo(-10, 0)
    // Leverage 13 borrowed about 1191, and the repayment is taken off that record.
    expect(readBasis(owner, shMON.id)).toMatchObject({
      borrowed: expect.closeTo(1191 - Number(repaid) / 1e18, 0),
    })
    const { minMon } = await close(shMON, 'instant-all-mon')
    expect(minMon).toBeGreaterThan(0n)
    expect([await held(), await leftovers()]).toEqual([[], []])
    await expect(neverlandRepay(owner, shMON, client).plan()).rejects.toThrow('No position')
  },
  SLOW,
)

// The loop is in shMON in both runs, so gMON is the other coin and shMON its own.
test.each([gMON, shMON])(
  'a loop is shown and closes while a coin has no price, be it another one or its own: %#',
  async ({ collateral }) => {
    const { client, run, loopOf, held, close, leftovers } = await someone()
    await run(loopOf({}))
    const read = (address: Address, functionName: 'ADDRESSES_PROVIDER' | 'getPriceOracle') =>
      readContract(client, { abi: NEVERLAND_ABI, address, functionName })
    const pool = LOOP_CONTRACTS.NEVERLAND_POOL
    const abi = parseAbi([
      'function getSourceOfAsset(address asset) view returns (address)',
      'function setAssetSources(address[] assets, address[] sources)',
    ])
    const address = await read(await read(pool, 'ADDRESSES_PROVIDER'), 'getPriceOracle')
    const args = [collateral.address as Address] as const
    const feed = await readContract(client, { abi, address, functionName: 'getSourceOfAsset', args })
    const oracle = contractAt(await world.evm('monad'), address, abi)
    // The pool is a contract but no price feed, so asking it for this coin's price fails.
    await oracle.write('setAssetSources', [args, [pool]])
    onTestFinished(async () => {
      await oracle.write('setAssetSources', [args, [feed]])
    })
    expect(await held()).toHaveLength(1)
    expect((await close(shMON, 'instant-all-mon')).minMon).toBeGreaterThan(95n * 10n ** 18n)
    expect([await held(), await leftovers()]).toEqual([[], []])
  },
  SLOW,
)

test(
  'more of a loop that another device opened has no profit here',
  async () => {
    const { owner, run, loopOf } = await someone()
    await run(loopOf({}))
    expect(readBasis(owner, shMON.id)).toMatchObject({ deposited: 100 })
    clearBasis(owner, shMON.id)
    await run(loopOf({ equity: 50 }))
    // Recording just the new 50 would make the first 100 look like profit, so no record is kept at
    // all.
    expect(readBasis(owner, shMON.id)).toBeUndefined()
  },
  SLOW,
)

test(
  'what went into a loop that was closed elsewhere doesn’t count for the next one',
  async () => {
    const { owner, run, loopOf } = await someone()
    // A record of 500 without a loop on chain. The opening has to replace it: adding to it would
    // give 600 deposited instead of 100.
    recordBasis(owner, shMON.id, 500, 0, 1, 2_000)
    await run(loopOf({}))
    expect(readBasis(owner, shMON.id)).toMatchObject({ deposited: 100, borrowed: expect.closeTo(397, 0) })
  },
  SLOW,
)

test.each(['instant-all-mon', 'repay-keep-lst'] as const)(
  'a low price that one node makes up is no reason to take it: %s',
  async (mode) => {
    const { owner, signer, run, loopOf, close } = await someone()
    await run(loopOf({}))
    // The lying node quotes 85 for 100 put in, whatever the real rate is.
    const say = (_from: bigint, _to: bigint, amount: bigint) => (amount * 85n) / 100n
    const { chain, mend } = withLiar(signer.chain, { abi: CURVE_ABI, functionName: 'get_dy', say })
    const planned = await neverlandClose(owner, shMON, mode, evmClient(chain)).plan()
    mend()
    // On a position of about 500 the made-up price would cost some 75 of the 100 put in, so a
    // result above 85 shows that it wasn't used.
    expect(Number(planned.minMon + planned.lstKept) / 1e18).toBeGreaterThan(85)
    await close(shMON, mode)
  },
  SLOW,
)
