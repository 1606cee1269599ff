import type { Address } from 'viem'

import { addressFor } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { placeShares, type VaultPlace } from './placeShares.ts'
import { monadToken } from './priceBoard.ts'

const vault = (
  address: Address,
  symbol: string,
  asset: string,
  rate: string,
  supplied: number,
): VaultPlace => ({
  address,
  symbol,
  asset: monadToken(asset),
  rate,
  supplied,
})

/** Some of the vaults that wallets list, and last one that has to be pasted. */
const VAULTS = [
  vault('0x32841A8511D5c2c5b253f45668780B99139e476D', 'grove-bbqAUSD', 'AUSD', '0.087', 21_400_000),
  vault('0x802c91d807A8DaCA257c4708ab264B6520964e44', 'bbqUSDC', 'USDC', '0.078', 8_250_000),
  vault('0xba8424EBBEd6C51bEa6d6D903B8815838E6a0322', 'steakETH', 'WETH', '0.033', 1_800),
  vault(addressFor('newUSDC'), 'newUSDC', 'USDC', '0.12', 60_000),
]

/** ERC-4626 vaults, and Morpho's GraphQL API as far as it tells their yields. */
export function setUp({ onEvm, evm, service }: Ground) {
  onEvm('monad', async (engine) => {
    for (const one of VAULTS) await placeShares(engine, 'YieldVault', one)
  })
  service('morpho', async ({ method, path, body }) => {
    if (method !== 'POST' || path !== '/graphql') return undefined
    const asked = (JSON.parse(body) as { variables: { a: string[] } }).variables.a
    const { read } = await evm('monad').engine()
    const items = VAULTS.filter(({ address }) => asked.includes(address)).map(async ({ address }) => {
      const apy = Number(await read<bigint>('lending/YieldVault', address, 'supplyRate')) / 1e18
      return { address, state: { apy, netApy: apy } }
    })
    return Response.json({ data: { vaults: { items: await Promise.all(items) } } })
  })
  return { unlisted: addressFor('newUSDC') }
}
