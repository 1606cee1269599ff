import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import { UNLISTED_TOKEN } from '#world/coins/starknet.ts'
import { createWorld } from '#world/world.ts'

import { starknetHoldingRows } from './starknetHoldingRows.ts'
import { addStarknetToken, customStarknetTokens, removeStarknetToken } from './starknetTokenList.ts'

const ME = '0xAbC'
const stored = new Map<string, string>()
const token = (address: string) => ({ address, symbol: 'SLOW', name: 'Slow', decimals: 18, tags: [] })
const followed = () => customStarknetTokens('0xabc').map(({ address }) => Number(address))

beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
})

test('the list keeps the newest 60, each once, and never a built-in token', () => {
  for (let at = 1; at <= 61; at++) addStarknetToken(ME, token(`0x${at.toString(16)}`))
  addStarknetToken(ME, token('0x003'))
  addStarknetToken(ME, token(STARKNET_TOKENS.STRK.address.replace('0x0', '0x')))
  removeStarknetToken(ME, '0x4')
  expect(() => addStarknetToken(ME, token('0x0'))).toThrow('Not a Starknet address')
  expect(followed()).toEqual([2, ...Array.from({ length: 57 }, (_, at) => at + 5), 3])
})

test('a damaged entry is skipped', () => {
  const entries = [
    null,
    { ...token('0x1'), decimals: '18' },
    { ...token('0x2'), decimals: 18.5 },
    token('0x3'),
  ]
  stored.set('zelvar-starknet-tokens:0xabc', JSON.stringify(entries))
  expect(followed()).toEqual([3])
})

test('rows: STRK always, held tokens, no value for an unverified one; balances outlive prices', async () => {
  const world = await createWorld()
  onTestFinished(world.close)
  await world.fund('starknet', ME, '12.5', 'USDC')
  await world.fund('starknet', ME, '7', 'SLOW')
  world.price('USDC', 1)
  addStarknetToken(ME, token(UNLISTED_TOKEN.asset))
  expect(await starknetHoldingRows(ME, world.fetch)).toMatchObject([
    { name: 'Starknet', amount: 0 },
    { name: 'USD Coin · Starknet', raw: 12_500_000n, usd: expect.closeTo(12.5, 1) },
    { name: 'Slow · Starknet · unverified', amount: 7, usd: null },
  ])
  world.fault('avnu', { status: 503 })
  expect((await starknetHoldingRows(ME, world.fetch))?.[1]).toMatchObject({ amount: 12.5, usd: null })
  world.fault('starknet', { status: 503, times: Infinity })
  expect(await starknetHoldingRows(ME, world.fetch)).toBeNull()
})
