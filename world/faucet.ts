import type { World } from './world.ts'

type Gift = readonly [network: string, amount: string, token?: string]

/** What a new wallet gets: enough to try everything. An address is known by how it is written. */
const GIFTS: readonly (readonly [address: RegExp, ...gifts: Gift[]])[] = [
  [
    /^0x[0-9a-f]{40}$/i,
    ['monad', '250'],
    ['monad', '500', 'USDC'],
    ['ethereum', '0.5'],
    ['ethereum', '250', 'USDC'],
    ['base', '0.25'],
    ['base', '100', 'USDC'],
  ],
  // Three chains write their addresses alike.
  [/^0x[0-9a-f]{50,64}$/i, ['sui', '150'], ['aptos', '100'], ['starknet', '800'], ['starknet', '50', 'USDC']],
  [/^(bc1[a-z0-9]{25,87}|[13][a-z0-9]{25,34})$/i, ['bitcoin', '0.02']],
  [/^tb1[a-z0-9]{39,59}$/, ['bitcoin-testnet4', '0.02']],
  [/^(ltc1[a-z0-9]{30,80}|[LM][a-z0-9]{33})$/i, ['litecoin', '3']],
  [/^D[a-z0-9]{33}$/i, ['dogecoin', '1500']],
  [/^(bitcoincash:)?[qp][a-z0-9]{41}$/, ['bitcoincash', '0.6']],
  [/^t[13][a-z0-9]{33}$/i, ['zcash', '1.2']],
  [/^[48][a-z0-9]{94}$/i, ['monero', '2']],
  [/^r[a-z0-9]{24,34}$/i, ['xrp', '120']],
  [/^G[A-Z2-7]{55}$/, ['stellar', '900']],
  [/^T[a-z0-9]{33}$/i, ['tron', '700'], ['tron', '80', 'USDT']],
  [/^([UE]Q[\w-]{46}|0:[0-9a-f]{64})$/, ['ton', '90'], ['ton', '60', 'USDT']],
  [/^([0-9a-f]{64}|[a-z0-9._-]+\.near)$/, ['near', '70'], ['near', '40', 'USDC']],
  [/^[A-Z2-7]{58}$/, ['algorand', '600'], ['algorand', '30', 'USDC']],
  [/^cosmos1/, ['cosmoshub', '40']],
  [/^osmo1/, ['osmosis', '900'], ['osmosis', '25', 'USDC']],
  [/^celestia1/, ['celestia', '110']],
  [/^dydx1/, ['dydx', '300']],
  [/^inj1/, ['injective', '14']],
  [/^qz[a-z0-9]{47}$/i, ['quantus', '120']],
  [/^mn_/, ['midnight', '2000']],
  // Last: several of the others would pass for it.
  [/^[1-9A-HJ-NP-Za-km-z]{32,44}$/, ['solana', '5'], ['solana', '200', 'USDC']],
]

/** Sends the usual gifts to an address; answers with what it got, or with nothing for an address of no known kind. */
export async function gift(world: Pick<World, 'fund'>, address: string): Promise<readonly Gift[]> {
  const [, ...gifts] = GIFTS.find(([form]) => form.test(address)) ?? [undefined]
  const networks = [...new Set(gifts.map(([network]) => network))]
  await Promise.all(
    networks.map(async (network) => {
      // One after the other, since all payments of a network come from one account.
      for (const [where, amount, token] of gifts)
        if (where === network) await world.fund(network, address, amount, token)
    }),
  )
  return gifts
}
