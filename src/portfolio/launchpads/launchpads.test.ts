/*
 * Runs the launchpad readers, the price source and the token scan against a simulated world whose
 * fetch replaces the global one. The tests share that world, so a changed price or a lasting fault
 * must be undone before the next test, while the API's memory is cleared before each. Faults
 * injected per service show which failures are thrown, which are left out and which lead to a
 * second source.
 */
import { parseEther } from 'viem'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'

import { scanToken } from '#portfolio/scan/scanToken.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { bondingStatus } from './core/bondingStatus.ts'
import { NADFUN_CONTRACTS } from './core/nadFunContracts.ts'
import { fetchNadFunToken } from './fetchNadFunToken.ts'
import { fetchPumpFunCoin } from './fetchPumpFunCoin.ts'
import { launchpadPrices } from './launchpadPrices.ts'
import { clearNadFunCache } from './nadFunApi.ts'
import {
  fetchNadFunCandles,
  fetchNadFunHolders,
  fetchNadFunSwaps,
  nadFunDiscoverRows,
} from './nadFunMarket.ts'
import { quoteNadFun, readNadFunCurve } from './nadFunReads.ts'

const NOBODY = '0x00000000000000000000000000000000000000ff'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['nadFun', 'pumpFun'] })
  world.price('MON', 0.05)
  vi.stubGlobal('fetch', world.fetch)
})
// The memory belongs to the module and keeps answers for 15 seconds, so without this a test could
// be served an answer from the one before.
beforeEach(clearNadFunCache)
afterAll(() => world.close())

const addressOf = (symbol: 'GLOW' | 'MOTH' | 'COMET') => world.feature('nadFun').tokens[symbol]

test.each([
  // 5,921,052.6 virtual MON × 360M / 400M tokens, plus the fee of 1 %.
  [
    'GLOW',
    'V2',
    {
      graduated: false,
      progressPct: 40,
      availableTokens: 360e6,
      monToGraduate: expect.closeTo(5_382_775, 0),
    },
  ],
  ['MOTH', 'V1', { graduated: false, progressPct: 35, availableTokens: 390e6 }],
  ['COMET', 'V2', { graduated: true, progressPct: 100, availableTokens: 0, monToGraduate: null }],
] as const)('the contracts tell how far %s is from its pool', async (symbol, version, expected) => {
  const token = await fetchNadFunToken(addressOf(symbol))
  expect(token && (await readNadFunCurve(token))).toMatchObject({ version, ...expected })
})

test('a token that the launchpad doesn’t know has no record, curve or quote', async () => {
  const token = { address: NOBODY, version: 'V2', graduated: false } as const
  expect(
    await Promise.all([fetchNadFunToken(NOBODY), readNadFunCurve(token), quoteNadFun(token, 1n, true)]),
  ).toEqual([null, null, null])
  // A well-formed record of another token: it parses, and only the address comparison in
  // fetchNadFunToken turns it into null.
  const other = async () => Response.json({ token_info: { token_id: addressOf('GLOW'), symbol: 'GLOW' } })
  expect(await fetchNadFunToken(NOBODY, other)).toBeNull()
})

test('the first version’s lens names the router', async () => {
  const quote = await quoteNadFun({ address: addressOf('MOTH'), version: 'V1' }, parseEther('1'), true)
  expect(quote?.router).toBe(NADFUN_CONTRACTS.V1.ROUTER)
})

test('a record is asked for once, and a failure isn’t kept', async () => {
  const asked = () => world.requests.filter(({ service }) => service === 'nadfun').length
  // The fault is used up by one request, so the second call succeeds, provided that the failure
  // wasn't stored.
  world.fault('nadfun', FAULTS.tooManyRequests)
  await expect(fetchNadFunToken(addressOf('GLOW'))).rejects.toThrow('429')
  expect((await fetchNadFunToken(addressOf('GLOW')))?.priceUsd).toBeCloseTo(0.00038954, 7)
  const before = asked()
  await fetchNadFunToken(addressOf('GLOW'))
  expect(asked()).toBe(before)
})

test('a price that decides something is asked for anew, and whoever doesn’t answer is left out', async () => {
  const tokens = [addressOf('GLOW'), NOBODY] as const
  // Fills the memory with the price at 0.05 dollars for one MON. Ten times that is expected below,
  // which a remembered answer couldn't give: getPrices passes a new fetch function, and that never
  // matches the stored one.
  await fetchNadFunToken(addressOf('GLOW'))
  world.price('MON', 0.5)
  expect((await launchpadPrices.getPrices('monad', tokens)).get(tokens[0].toLowerCase())).toBeCloseTo(
    0.0038954,
    6,
  )
  // Put back because the candle test still counts on 0.05.
  world.price('MON', 0.05)
  // Twice, once for each address. Both requests fail, and the result is an empty map instead of a
  // rejection.
  world.fault('nadfun', { ...FAULTS.tooManyRequests, times: 2 })
  expect(await launchpadPrices.getPrices('monad', tokens)).toEqual(new Map())
})

test('the terminal’s rows, candles, swaps and holders', async () => {
  const glow = addressOf('GLOW')
  const rows = await nadFunDiscoverRows('new')
  // Newest first. The graduated COMET has the other venue id, `nad-fun` with a hyphen.
  expect(rows.map(({ pair, dex, ageHours }) => [pair, dex, Math.round(ageHours)])).toEqual([
    ['MOTH / MON', 'nad.fun', 2],
    ['GLOW / MON', 'nad.fun', 72],
    ['COMET / MON', 'nad-fun', 960],
  ])
  const nowMs = Date.now() + 60_000
  const candles = await fetchNadFunCandles(glow, '1D', { monUsd: 0.05, nowMs })
  // One day is 86,400 seconds, and candles of 30 minutes make 48 of them.
  expect(candles).toHaveLength(48)
  expect(candles.at(-1)).toMatchObject({ c: expect.closeTo(0.00038954, 7), v: expect.closeTo(71_770, 0) })
  const [latest] = await fetchNadFunSwaps(glow)
  expect(latest).toMatchObject({ kind: 'buy', tx: expect.stringMatching(/^0x\w{8}$/) })
  // The total comes from the answer's own count, so it stays 4 though only two holders are asked
  // for.
  const held = await fetchNadFunHolders(glow, { limit: 2 })
  expect(held).toMatchObject({
    totalHolders: 4,
    holders: [{ balance: 95e6, nickname: null }, { balance: 70e6 }],
  })
})

test('a curve token’s scan has its progress and its holders, and fails with the launchpad', async () => {
  const labels = async () => (await scanToken(addressOf('MOTH'), Date.now()))?.flags.map(({ label }) => label)
  expect(await labels()).toEqual(
    expect.arrayContaining([
      'On the nad.fun bonding curve — 35.0% to graduation',
      'Creator still holds 21% of supply',
    ]),
  )
  // Lasts until `mend` is called, so no later request of the scan can succeed by chance.
  const mend = world.fault('nadfun', { status: 500, times: Infinity })
  // The first scan's answers are still fresh and would hide the fault.
  clearNadFunCache()
  await expect(labels()).rejects.toThrow('500')
  mend()
})

test('a pump.fun coin comes with its reserves, and from the token list when pump.fun refuses', async () => {
  const { EMBER } = world.feature('pumpFun').mints
  // A missing coin is replaced by a finished one, so the check for `graduated: false` below can't
  // pass on null.
  const statusOf = async () => bondingStatus((await fetchPumpFunCoin(EMBER)) ?? { complete: true })
  expect(await statusOf()).toMatchObject({ solInCurve: 30, solTarget: 85.005, estimated: false })
  // The refusal sends fetchPumpFunCoin to Jupiter's token list, which has no reserves, hence the
  // estimated status.
  world.fault('pumpfun', { status: 403 })
  expect(await statusOf()).toMatchObject({ graduated: false, solTarget: 85, estimated: true })
  expect(await fetchPumpFunCoin('EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v')).toBeNull()
  // The curve holds 30 SOL, so a buy of 100 overshoots the target. What counts stops at 85.005.
  await world.feature('pumpFun').buy(EMBER, '100')
  expect(await statusOf()).toMatchObject({ graduated: true, solInCurve: 85.005 })
})
