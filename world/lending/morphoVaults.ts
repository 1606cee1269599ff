/*
 * Places nine yield vaults on Monad and answers a GraphQL query for their yields. Both halves work
 * from the `VAULTS` table, but the yields are read from the contracts at each request, so a rate
 * changed on the chain shows in the next answer.
 */
import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { tokenArguments } from '#world/evm/engine.ts'
import { addressFor, place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { placeShares, type VaultPlace } from './placeShares.ts'
import { monadToken } from './priceBoard.ts'

/** On Monad only its vault is of interest, so no other feature has it. */
const USD1 = {
  symbol: 'USD1',
  name: 'World Liberty Financial USD',
  address: '0x111111d2bf19e43C34263401e0CAd979eD1cdb61',
  decimals: 6,
} as const

/**
 * USD1 has to be told apart here because `monadToken` isn't asked for it.
 */
const vault = (
  address: Address,
  symbol: string,
  asset: string,
  rate: string,
  supplied: number,
): VaultPlace => ({
  address,
  symbol,
  asset: asset === 'USD1' ? USD1 : monadToken(asset),
  rate,
  supplied,
})

/** The vaults that wallets list, and last one that has to be pasted. */
const VAULTS = [
  vault('0x32841A8511D5c2c5b253f45668780B99139e476D', 'grove-bbqAUSD', 'AUSD', '0.087', 21_400_000),
  vault('0xBC03E505EE65f9fAa68a2D7e5A74452858C16D29', 'bbqAUSD', 'AUSD', '0.081', 5_900_000),
  vault('0x802c91d807A8DaCA257c4708ab264B6520964e44', 'bbqUSDC', 'USDC', '0.078', 8_250_000),
  vault('0x961a59Fe249b9795FAE7fA35f9E89629689D5278', 'bbqUSDT0', 'USDT0', '0.074', 3_100_000),
  vault('0x8699bfe5c6D74DF561555Bc708dacF165d8E0D73', 'bbqUSD1', 'USD1', '0.069', 1_400_000),
  vault('0xba8424EBBEd6C51bEa6d6D903B8815838E6a0322', 'steakETH', 'WETH', '0.033', 1_800),
  vault('0xA8665084D8CD6276c00CA97Cbc0BF4BC9ae94c79', 'hyperUSDCa', 'USDC', '0.091', 2_700_000),
  vault('0x21649703fe63265058e9f22582552561Af4AfA3f', 'augustUSDC', 'USDC', '0.084', 940_000),
  vault(addressFor('newUSDC'), 'newUSDC', 'USDC', '0.12', 60_000),
]

/** ERC-4626 vaults, and Morpho's GraphQL API as far as it tells their yields. */
export function setUp({ onEvm, evm, service }: Ground) {
  onEvm('monad', async (engine) => {
    // The other assets are placed elsewhere; this one must exist before the vault that holds it.
    await place(engine, USD1.address, contract('Token'), tokenArguments(USD1))
    for (const one of VAULTS) await placeShares(engine, 'YieldVault', one)
  })
  service('morpho', async ({ method, path, body }) => {
    if (method !== 'POST' || path !== '/graphql') return undefined
    // The query text is ignored, and only the variable `a`, a list of addresses, counts.
    const asked = (JSON.parse(body) as { variables: { a: string[] } }).variables.a
    const { read } = await evm('monad').engine()
    // Addresses match by exact spelling, upper and lower case included. Unknown ones are left out,
    // and the answer keeps the table's order, not that of the request.
    const items = VAULTS.filter(({ address }) => asked.includes(address)).map(async ({ address }) => {
      // The rate has 18 decimals: 87000000000000000 becomes 0.087. Both yield fields below carry
      // this one number.
      const apy = Number(await read<bigint>('lending/YieldVault', address, 'supplyRate')) / 1e18
      return { address, state: { apy, netApy: apy } }
    })
    return Response.json({ data: { vaults: { items: await Promise.all(items) } } })
  })
  return { unlisted: addressFor('newUSDC') }
}
