import { afterAll, expect, onTestFinished, test, vi } from 'vitest'

import { SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { silenceServices } from '#lib/http/serviceFetch.ts'
import { clearNadFunCache } from '#portfolio/launchpads/nadFunApi.ts'
import { curveTrader } from '#swap/curve/testing/curveTrader.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld } from '#world/world.ts'

import { planSale } from './planSale.ts'

const world = await createWorld({ with: ['nadFun', 'pumpFun', 'routes'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())

const account = { ...curveTrader().account, nearAddress: '' }

const planned = (address: string, slippageBps?: number, decimals = 18, chainId = 'monad') => {
  const pay = { chainId, address, symbol: 'GLOW', decimals }
  const sale = { pay, amountRaw: 10n ** 21n, home: SETTLEMENT_CHAINS.monad, slippageBps }
  return planSale(account, sale, new AbortController().signal).catch(({ message }: Error) => ({
    why: message,
  }))
}

test.each([
  ['monad', 'nadFun.tokens.GLOW', 18, 'MON'],
  ['solana', 'pumpFun.mints.EMBER', 6, 'SOL'],
] as const)(
  'on %s, a sale on a curve says before its review what its fee lacks',
  async (chainId, at, decimals, coin) => {
    const address =
      at === 'nadFun.tokens.GLOW' ? world.feature('nadFun').tokens.GLOW : world.feature('pumpFun').mints.EMBER
    const plan = () => planned(address, undefined, decimals, chainId)
    const lacking = await plan()
    const [, missing = ''] =
      ('why' in lacking && /The fee needs ([\d.]+) (?:MON|SOL) more/.exec(lacking.why)) || []
    expect([lacking, missing]).toEqual([{ why: expect.stringContaining(coin) }, expect.stringMatching(/\d/)])
    await world.fund(chainId, chainId === 'solana' ? account.solanaAddress : account.evmAddress, missing)
    expect(await plan()).toMatchObject({ price: { least: expect.any(BigInt) } })
  },
)

test('a coin is offered to its curve, and a launchpad’s silence is no lack of a market', async () => {
  const { GLOW } = world.feature('nadFun').tokens
  world.price('MON', 0.03)
  expect(await planned(GLOW)).toMatchObject({
    venue: { kind: 'nadfun' },
    price: { least: expect.any(BigInt) },
    payPrice: expect.any(Number),
    outPrice: expect.closeTo(0.03, 6),
  })
  expect(await planned(GLOW, undefined, 20)).toMatchObject({ why: expect.stringContaining('may be wrong') })

  clearNadFunCache()
  const mend = world.fault('nadfun', { status: 500, times: Infinity })
  expect(await planned(GLOW)).toMatchObject({ why: expect.stringContaining('nad.fun doesn’t answer') })
  mend()
  silenceServices('market')
  onTestFinished(() => silenceServices())
  expect(await planned(GLOW)).toMatchObject({ why: expect.stringContaining('Privacy mode is on') })
})

test('a rule’s sale takes the slippage that the rule was armed with', async () => {
  await world.fund('monad', account.evmAddress, '5')
  await world.fund('monad', account.evmAddress, '1000', 'WMON')
  const slippageOf = async (own?: number) => {
    const plan = await planned(tokenAddress('monad', 'WMON'), own)
    return 'request' in plan ? plan.request.slippageBps : plan
  }
  expect([await slippageOf(500), await slippageOf()]).toEqual([500, 150])
})

test('nobody is told of "MON or MON"', async () => {
  expect(await planned(`0x${'12'.repeat(20)}`)).toMatchObject({
    why: expect.stringContaining('for MON right now'),
  })
})
