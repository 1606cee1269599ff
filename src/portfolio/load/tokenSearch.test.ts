/*
 * Runs the portfolio loader against a simulated world and checks when explorers are asked for
 * unlisted tokens, and what a load keeps or reports when an explorer or a node refuses. Loads are
 * chained: the portfolio of one goes into the next as `previous`, so a later load can build on
 * what was found before. The world is shared, so the order of tests matters: WETH on Monad starts
 * at 0.5, and the 0.25 that is added midway makes it 0.75 for the tests after it. The last test
 * leaves the loader out and checks only the queue in front of Etherscan.
 */
import { decodeFunctionData, encodeFunctionResult, type Hex, multicall3Abi, toHex } from 'viem'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { holdings } from '#config/deployment/holdings.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { searchTokensAnew } from '#portfolio/searchTokensAnew.ts'
import { createWorld, type World } from '#world/world.ts'

import { etherscanInTurn } from './etherscanInTurn.ts'
import { gatherPortfolio } from './loadPortfolio.ts'

const OWNER = { evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', solanaAddress: '' }
const MINUTE = 60_000

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  // No list has this address.
  await world.fund('monad', OWNER.evmAddress, '0.5', 'WETH')
})
afterAll(() => world.close())
// Only the date is faked. It stands still until a test sets it, while timeouts inside the loader
// go on running in real time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** One load, and how often Etherscan was asked for it. Some answers are replaced by `refusal`. */
async function load(previous?: Portfolio, refusal?: Response, only = 'monad', node: Fetch = world.fetch) {
  let searches = 0
  const fetch: Fetch = async (url, init) => {
    if (typeof url !== 'string' || !/etherscan/.test(url)) return world.fetch(url, init)
    searches++
    // One refusal may answer several requests, and the body of a Response can be read only once,
    // hence the clone.
    return refusal?.clone() ?? world.fetch(url, init)
  }
  const portfolio = await gatherPortfolio(
    OWNER,
    { ...DEFAULT_SETTINGS, etherscanApiKey: 'mine' },
    { node, market: fetch, explorer: fetch, prices: defaultPrices(fetch), majors: majorTokenFeed() },
    { only: [only], previous },
  )
  const weth = portfolio.rows.find(({ token }) => token.symbol === 'WETH')
  return { portfolio, searches, held: weth?.ui, unsearched: portfolio.unsearched }
}

test.each([
  ['too many questions', Response.json({ status: '0', message: 'NOTOK', result: 'Max rate limit reached' })],
  ['a broken server', new Response('', { status: 502 })],
])('a refusal is named, takes nothing away and is made up for: %s', async (_, refusal) => {
  const refused = await load(undefined, refusal)
  expect(refused).toMatchObject({ held: undefined, unsearched: ['monad'] })
  const found = await load(refused.portfolio)
  expect(found).toMatchObject({ held: 0.5, unsearched: [] })
  // Eleven minutes are past the ten for which a search counts, so the explorer is asked again. Its
  // refusal must not remove the 0.5 that the previous portfolio brings along.
  vi.setSystemTime(Date.now() + 11 * MINUTE)
  expect(await load(found.portfolio, refusal)).toMatchObject({ held: 0.5, unsearched: ['monad'] })
})

test('whoever refuses twice is left alone for ten minutes, and stays named', async () => {
  const refusal = Response.json({ status: '0', message: 'NOTOK', result: 'Max daily rate limit reached' })
  let portfolio: Portfolio | undefined
  const searches: number[] = []
  for (let minute = 0; minute < 15; minute++) {
    const next = await load(portfolio, refusal)
    expect(next.unsearched).toEqual(['monad'])
    portfolio = next.portfolio
    searches.push(next.searches)
    // A step is 61 seconds, so ten steps are 610 seconds and just over ten minutes. Steps of
    // exactly a minute would put the check on the boundary itself.
    vi.setSystemTime(Date.now() + MINUTE + 1000)
  }
  // Loads 0 and 1 are both refused. The next question comes at load 11, 610 seconds after load 1,
  // as load 10 is only 549 seconds after it. One more refusal there is enough for silence again.
  expect(searches.join('')).toBe('110000000001000')
  vi.setSystemTime(Date.now() + 10 * MINUTE)
  expect(await load(portfolio)).toMatchObject({ held: 0.5, unsearched: [] })
})

test('where no explorer looks, only those who have something there are told', async () => {
  // This refusal is about the network and not about the pace, so asking again wouldn't help: the
  // last load below sends no question and still names the network.
  const refusal = Response.json({ status: '0', result: 'Free API access is not supported for this chain.' })
  const empty = await load(undefined, refusal, 'bnb')
  expect(empty.unsearched).toEqual([])
  await world.fund('bnb', OWNER.evmAddress, '1')
  const held = await load(empty.portfolio, refusal, 'bnb')
  vi.setSystemTime(Date.now() + 11 * MINUTE)
  const later = await load(held.portfolio, refusal, 'bnb')
  expect(later.unsearched).toEqual(['bnb'])
  expect(await load(later.portfolio, refusal, 'bnb')).toMatchObject({ searches: 0, unsearched: ['bnb'] })
})

test('explorers are asked every ten minutes, and balances in between', async () => {
  const first = await load()
  expect(first.searches).toBe(1)
  await world.fund('monad', OWNER.evmAddress, '0.25', 'WETH')
  const second = await load(first.portfolio)
  expect(second).toMatchObject({ searches: 0, held: 0.75 })
  vi.setSystemTime(Date.now() + 9 * MINUTE)
  // This portfolio is dropped, and the load below starts from `second` again. Nine and two minutes
  // therefore add up to eleven since the only search that `second` knows of.
  expect((await load(second.portfolio)).searches).toBe(0)
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  expect((await load(second.portfolio)).searches).toBe(1)
})

test('after money has moved they are asked at once, and a minute later, when they have surely seen it', async () => {
  let { portfolio } = await load()
  // Takes no portfolio, so the wish is kept outside of it and applies to the loads that follow.
  // Without it the loop would begin with a zero, since the load above has just searched at the
  // same frozen time.
  searchTokensAnew()
  const searches: number[] = []
  for (let minute = 0; minute < 4; minute++) {
    const next = await load(portfolio)
    portfolio = next.portfolio
    searches.push(next.searches)
    vi.setSystemTime(Date.now() + MINUTE + 1)
  }
  expect(searches).toEqual([1, 1, 0, 0])
})

test('a token that an explorer found and no node could weigh is looked for again at once', async () => {
  // The explorer still answers and names the token, but each balance call to Monad fails until
  // `mend` is called. The clock isn't moved in between, so the second load can't owe its success
  // to the ten minutes being over.
  const mend = world.fault('monad', { on: 'eth_call', status: 503, times: Infinity })
  const { portfolio } = await load()
  mend()
  expect((await load(portfolio)).held).toBe(0.75)
})

test('a token that one answer of a node made disappear is back with the next one', async () => {
  vi.setSystemTime(Date.now() + 10 * MINUTE)
  const { portfolio } = await load()
  // Without the 0x and whatever the case, because call data holds the address as bare hex digits.
  // The replacement has 40 digits as well, so the encoded calls keep their layout and the node
  // truthfully reports the balances of somebody else.
  const owner = new RegExp(OWNER.evmAddress.slice(2), 'gi')
  const saysNothingIsThere: Fetch = (url, init) =>
    world.fetch(url, { ...init, body: ((init?.body ?? '') as string).replaceAll(owner, 'ab'.repeat(20)) })
  const emptied = await load(portfolio, undefined, 'monad', saysNothingIsThere)
  expect(emptied).toMatchObject({ held: undefined, searches: 0 })
  const back = await load(emptied.portfolio)
  expect(back).toMatchObject({ held: 0.75, searches: 1 })
  expect((await load(back.portfolio)).searches).toBe(0)
})

test('of hundreds of new tokens none stays away because a node refused one of the questions', async () => {
  const addressOf = (at: number) => `0x2${String(at).padStart(39, '0')}`
  const item = (at: number) => ({
    token: { type: 'ERC-20', address: addressOf(at), symbol: `T${at}`, decimals: '18' },
    value: '1',
  })
  let refuses = true
  const one = toHex(1n, { size: 32 })
  const fetch: Fetch = async (url, init) => {
    if (/blockscout\/base.*token-balances/.test(url as string))
      return Response.json(Array.from({ length: 250 }, (_, at) => item(at)))
    const body = (init?.body ?? '') as string
    // These 28 digits, a 2 and 27 zeros, begin all 250 addresses, as the numbers from 0 to 249
    // change only the last three digits. Requests that don't concern the made tokens go on to the
    // world.
    if (!body.includes(addressOf(0).slice(2, 30))) return world.fetch(url, init)
    if (refuses && body.includes(addressOf(120).slice(2))) return new Response('', { status: 429 })
    const { id, params } = JSON.parse(body) as { id: number; params: [{ data: Hex }] }
    const { args } = decodeFunctionData({ abi: multicall3Abi, data: params[0].data })
    const calls = args[0] as readonly { callData: Hex }[]
    // The call without arguments gets 18, the decimals that the explorer names too. Any other call
    // gets 1, so each token has a balance above zero and earns a row.
    const results = calls.map(({ callData }) => ({
      success: true,
      returnData: callData === '0x313ce567' ? toHex(18n, { size: 32 }) : one,
    }))
    const result = encodeFunctionResult({ abi: multicall3Abi, functionName: 'aggregate3', result: results })
    return Response.json({ jsonrpc: '2.0', id, result })
  }
  const sources = { node: fetch, market: fetch, explorer: fetch, prices: defaultPrices(fetch) }
  const loadBase = (previous?: Portfolio) =>
    gatherPortfolio(
      OWNER,
      DEFAULT_SETTINGS,
      { ...sources, majors: majorTokenFeed() },
      {
        only: ['base'],
        previous,
      },
    )
  const count = ({ rows }: Portfolio) => rows.filter(({ token }) => /^T\d/.test(token.symbol)).length
  const partly = await loadBase()
  // The refused request is the one with token 120 in it, and it costs 100 of the 250 tokens and
  // one error. The rest must be shown all the same.
  expect([count(partly), partly.chainErrors.length]).toEqual([150, 1])
  refuses = false
  const whole = await loadBase(partly)
  expect([count(whole), whole.chainErrors.length]).toEqual([250, 0])
})

test('Etherscan gets at most three questions a second, whenever it answers, and a refused one again', async () => {
  vi.useFakeTimers()
  const asked: string[] = []
  // Keeps the resolvers in the order of `asked`, so the test decides when an answer comes: 0 is
  // the first /1, 1 is Blockscout, 2 is /2 and 3 is the repeated /1.
  const answers: ((answer: Response) => void)[] = []
  const fetch = etherscanInTurn((url) => {
    asked.push((url as string).replace(holdings.etherscan, ''))
    return new Promise((resolve) => void answers.push(resolve))
  })
  const first = fetch(`${holdings.etherscan}/1`)
  void fetch(`${holdings.etherscan}/2`)
  const late = fetch(`${holdings.etherscan}/3`, { signal: AbortSignal.abort() }).catch(() => 'given up')
  void fetch('https://base.blockscout.com')
  // Three a second means a gap of about 333 ms. At 340 ms /2 still waits and at 360 ms it is out,
  // though /1 has no answer yet. Blockscout doesn't queue at all.
  await vi.advanceTimersByTimeAsync(340)
  expect(asked).toEqual(['/1', 'https://base.blockscout.com'])
  await vi.advanceTimersByTimeAsync(20)
  expect(asked.slice(2)).toEqual(['/2'])

  answers[0]?.(Response.json({ status: '0', result: 'Max calls per sec rate limit reached (3/sec)' }))
  await vi.advanceTimersByTimeAsync(700)
  // The refused /1 is sent again by the queue, and its caller sees only the second answer. The
  // list also proves that /3, aborted beforehand, never went out.
  expect(asked.slice(3)).toEqual(['/1'])
  answers[3]?.(Response.json({ result: [] }))
  expect(await (await first).json()).toEqual({ result: [] })
  expect(await late).toBe('given up')
})
