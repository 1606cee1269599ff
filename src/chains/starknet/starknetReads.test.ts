import { expect, onTestFinished, test } from 'vitest'

import {
  isValidStarknetAddress,
  looksLikeStarknetAddress,
} from '#core/chains/starknet/starknetAddressText.ts'
import { boundsFromEstimate } from '#core/chains/starknet/starknetFees.ts'
import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import { UNLISTED_TOKEN } from '#world/coins/starknet.ts'
import { createWorld } from '#world/world.ts'

import { getStarknetPrices } from './getStarknetPrices.ts'
import { scanStarknetToken } from './scanStarknetToken.ts'
import { starknetExplorerContract, starknetExplorerTx } from './starknetExplorer.ts'
import { getStarknetTokenBalance } from './starknetReads.ts'
import { getStarknetToken, searchStarknetTokens } from './starknetTokenLookup.ts'

const { STRK, ETH, USDC } = STARKNET_TOKENS

async function setUp() {
  const world = await createWorld()
  onTestFinished(world.close)
  return { world, fetch: world.fetch }
}

test.each([
  ['0x0', false, false],
  ['0x1', true, false],
  [`0x${'ab'.repeat(20)}`, true, false],
  [` 0x${'AB'.repeat(25)} `, true, true],
  [`0x${(2n ** 251n - 257n).toString(16)}`, true, true],
  [`0x${(2n ** 251n - 256n).toString(16)}`, false, false],
  [`0x${'0'.repeat(64)}1`, false, false],
  ['123', false, false],
])('%j is valid: %s, and looks pasted: %s', (text, valid, pasted) => {
  expect([isValidStarknetAddress(text), looksLikeStarknetAddress(text)]).toEqual([valid, pasted])
})

test('bounds round up and have floors', () => {
  const prices = { l1GasPrice: 7n, l1DataGasPrice: 11n, l2GasPrice: 13n, overallFee: 1n }
  expect(
    boundsFromEstimate({ ...prices, l1GasConsumed: 5n, l1DataGasConsumed: 3n, l2GasConsumed: 1000n }),
  ).toEqual({
    l1Gas: { maxAmount: 8n, maxPricePerUnit: 14n },
    l1DataGas: { maxAmount: 128n, maxPricePerUnit: 22n },
    l2Gas: { maxAmount: 100_000n, maxPricePerUnit: 20n },
  })
})

test('a balance is read past nodes that are busy, lack the method or answer null, and is never guessed', async () => {
  const { world, fetch } = await setUp()
  await world.fund('starknet', '0xabc', '12.5', 'USDC')
  world.fault('starknet-1', { refuse: { code: -32601, message: 'Method not found' } })
  world.fault('starknet-2', { result: null })
  const read = () => getStarknetTokenBalance(USDC.address, '0xabc', fetch)
  expect(await read()).toBe(12_500_000n)
  world.fault('starknet-1', { refuse: { code: -32005, message: 'rate limit exceeded' } })
  expect(await read()).toBe(12_500_000n)
  world.fault('starknet', { status: 503, times: 3 })
  await expect(read()).rejects.toThrow('503')
})

test('a token that no list has is read from its contract, and its scan vouches for nothing else', async () => {
  const { fetch } = await setUp()
  const { asset: address, name } = UNLISTED_TOKEN
  const token = await getStarknetToken(address, fetch)
  expect(token).toEqual({ address, name, symbol: 'SLOW', decimals: 18, tags: [] })
  const { checks } = await scanStarknetToken({ ...token, tags: ['Unknown'] }, fetch)
  expect(checks.map(({ ok }) => ok)).toEqual([false, false, true, null, null])
})

test("the list's answer about another token is ignored", async () => {
  const { world } = await setUp()
  const fetch: typeof world.fetch = async (url, init) =>
    new Request(url).url.includes('/tokens/') ? Response.json(USDC) : world.fetch(url, init)
  expect(await getStarknetToken(UNLISTED_TOKEN.asset, fetch)).toMatchObject({ symbol: 'SLOW', tags: [] })
})

test('a token is found by name and scanned', async () => {
  const { world, fetch } = await setUp()
  const [found = STRK] = await searchStarknetTokens(' tether ', fetch)
  expect(found.symbol).toBe('USDT')
  world.fault('starknet', { status: 503, times: 3 })
  expect((await scanStarknetToken(found, fetch)).checks).toMatchObject([
    { ok: true },
    { detail: 'AVNU tags: Verified' },
    { ok: null, detail: "Couldn't read the contract" },
    { ok: true, detail: '24h volume ≈ $2,400,000' },
    { ok: null },
  ])
})

test('explorer links lead to the payment and to its account', async () => {
  const { world, fetch } = await setUp()
  const account = `0x${'07'.repeat(32)}`
  const hash = await world.fund('starknet', account, '2.5')
  expect(await (await fetch(starknetExplorerTx(hash))).text()).toContain('2.5 STRK')
  expect(await (await fetch(starknetExplorerContract(account))).text()).toContain(hash)
})

test('prices are those asked for and above zero', async () => {
  const rows = [
    { address: STRK.address.replace('0x0', '0x'), starknetMarket: null, globalMarket: { usd: 0.4 } },
    { address: ETH.address, starknetMarket: { usd: 0 } },
    { address: USDC.address, starknetMarket: { usd: 1 } },
    null,
  ]
  const prices = await getStarknetPrices([STRK.address, ETH.address], async () => Response.json(rows))
  expect([...prices]).toEqual([[STRK.address, 0.4]])
})
