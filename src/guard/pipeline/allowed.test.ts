// An allowance counts when it is given, and what a site then takes through it doesn't count again. A thief gets nothing free by
// that: each row is a site with $200 a day, which was allowed 110 USDC and asks for 110 more.
import 'fake-indexeddb/auto'
import { parseEther, toHex } from 'viem'
import { beforeAll, expect, test } from 'vitest'

import { chainById } from '#core/chains/chains.ts'
import { PERMIT2, allowEarlier } from '#guard/testing/allowances.ts'
import { SHOP, connectedSite } from '#guard/testing/connectedSite.ts'
import { calldata } from '#guard/testing/evmCalls.ts'
import { sitesWorld } from '#guard/testing/sitesWorld.ts'
import universalRouterCalls from '#guard/testing/universalRouterCalls.json' with { type: 'json' }
import { tokenAddress } from '#world/evm/tokens.ts'

import { withdrawSiteCalls } from './sitePipeline.ts'

const here = sitesWorld(['uniswapV2'])
const NETWORKS = ['base', 'monad']
const THIEF = '0x1111111254EEB25477B68fb85Ed929f73A960582'
const LATER = 4_102_444_800n
const usdc = (dollars: number) => BigInt(dollars * 1e6)

beforeAll(async () => {
  await here.world.fund('monad', here.account.evmAddress, '100')
  await here.world.fund('monad', here.account.evmAddress, '5000', 'USDC')
})

function on(network: string) {
  const coin = tokenAddress(network, 'USDC')
  const router = here.world.feature('uniswapV2').on(network)?.router as `0x${string}`
  const other = tokenAddress(network, network === 'base' ? 'WETH' : 'AUSD')
  const me = here.account.evmAddress
  return {
    coin,
    router,
    allow: (spender: string, dollars = 110) => ({
      to: coin,
      data: calldata('approve(address,uint256)', spender, usdc(dollars)),
    }),
    pay: { to: coin, data: calldata('transfer(address,uint256)', THIEF, usdc(110)) },
    swap: (dollars = 110) => ({
      to: router,
      data: calldata(
        'swapExactTokensForTokens(uint256,uint256,address[],address,uint256)',
        usdc(dollars),
        0n,
        [coin, other],
        me,
        LATER,
      ),
    }),
    /** Whoever was allowed it takes it, without any request. */
    pull: async (spender: string) => {
      const engine = await here.world.evm(network)
      await engine.ask('anvil_setBalance', [spender, toHex(parseEther('1'))])
      await engine.ask('anvil_impersonateAccount', [spender])
      const data = calldata('transferFrom(address,address,uint256)', me, THIEF, usdc(110))
      const { status } = await engine.ask<{ status: string }>('eth_sendTransactionSync', [
        { from: spender, to: coin, data, gas: toHex(200_000) },
      ])
      expect(status).toBe('0x1')
    },
    /** The wallet itself, or another site, allows the router more. */
    allowElsewhere: () => allowEarlier(here.world, { network, owner: me, spender: router }, usdc(4000)),
  }
}

type Site = ReturnType<typeof connectedSite>

async function ask(site: Site, network: string, call: { to: string; data: string }) {
  const asked = await site.ask('eth_sendTransaction', [call], { chain: chainById(network) })
  const answer = await asked.approve()
  withdrawSiteCalls(() => true)
  return { is: answer?.is, reasons: asked.entry.site?.decision.reasons.join(' ') }
}

test.each(NETWORKS)('on %s, a swap counts once, in one part or in two', async (network) => {
  const { allow, swap, router } = on(network)
  const site = connectedSite()
  for (const call of [allow(router), swap(50), swap(60)])
    expect(await ask(site, network, call)).toMatchObject({ is: 'result' })
  expect(site.spent()).toBeCloseTo(110)
  expect(await ask(site, network, allow(router, 91))).toEqual({
    is: 'failed',
    reasons: expect.stringContaining('With $110 already spent in the last 24 hours') as string,
  })
})

test.each(NETWORKS)('on %s, a swap through Permit2 counts once', async (network) => {
  const { allow, coin } = on(network)
  const site = connectedSite()
  // Uniswap's universal router 2.1.1, by the table of its own SDK.
  const to = '0xFdf682F51FE81Aa4898F0AE2163d8A55c127fbC7'
  const data = universalRouterCalls['V4, exact output'].replaceAll(
    tokenAddress('monad', 'USDC').slice(2).toLowerCase(),
    coin.slice(2).toLowerCase(),
  )
  expect(await ask(site, network, allow(PERMIT2, 62))).toMatchObject({ is: 'result' })
  expect(await ask(site, network, { to, data })).toMatchObject({ is: 'result' })
  expect(site.spent()).toBeCloseTo(62)
  expect(await ask(site, network, allow(to, 62))).toMatchObject({ is: 'result' })
  expect(site.spent()).toBeCloseTo(124)
})

const THEFTS: [name: string, run: (site: Site, network: string) => Promise<unknown>][] = [
  [
    'takes what he was allowed, and asks for a payment',
    async (site, network) => {
      const { allow, pull, pay } = on(network)
      await ask(site, network, allow(THIEF))
      await pull(THIEF)
      return ask(site, network, pay)
    },
  ],
  [
    'has the coin itself allowed, and asks for a payment',
    async (site, network) => {
      const { coin, allow, pay } = on(network)
      await ask(site, network, allow(coin))
      return ask(site, network, pay)
    },
  ],
  [
    'has an exchange take what it was allowed, and swaps through the allowance of somebody else',
    async (site, network) => {
      const { router, allow, pull, allowElsewhere, swap } = on(network)
      await ask(site, network, allow(router))
      await pull(router)
      await allowElsewhere()
      return ask(site, network, swap())
    },
  ],
  [
    'swaps twice',
    async (site, network) => {
      const { router, allow, allowElsewhere, swap } = on(network)
      await ask(site, network, allow(router))
      expect(await ask(site, network, swap())).toMatchObject({ is: 'result' })
      await allowElsewhere()
      return ask(site, network, swap())
    },
  ],
  [
    'swaps through what another site was allowed',
    async (site, network) => {
      const { router, allow, swap } = on(network)
      const other = connectedSite({}, 'https://other.example')
      await ask(other, network, allow(router))
      expect(await ask(site, network, on(network).pay)).toMatchObject({ is: 'result' })
      return ask(site, network, swap())
    },
  ],
  [
    'is allowed it, and somebody who only claims its address swaps through that',
    async (site, network) => {
      const { router, allow, swap } = on(network)
      const thief = connectedSite({}, SHOP, 'wc')
      await ask(site, network, allow(router))
      return ask(thief, network, swap())
    },
  ],
]

test.each(NETWORKS.flatMap((network) => THEFTS.map((row) => [network, ...row] as const)))(
  'on %s, a site %s',
  async (network, _, run) => {
    const site = connectedSite()
    expect(await run(site, network)).toEqual({
      is: 'failed',
      reasons: expect.stringContaining('it goes over this site’s daily limit') as string,
    })
    expect(site.spent()).toBeCloseTo(110)
  },
)
