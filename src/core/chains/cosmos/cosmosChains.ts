import { cosmos } from '#config/deployment/cosmos.ts'
import { attempt } from '#lib/attempt.ts'
import { fromBech32 } from '#lib/encoding/bech32.ts'

export interface CosmosChain {
  id: string
  name: string
  /** What its addresses start with. */
  hrp: string
  coinType: number
  /** "eth_secp256k1": keys and addresses are made as on EVM chains. */
  curve: 'secp256k1' | 'eth_secp256k1'
  /** Fees and staking are paid in it. */
  denom: string
  decimals: number
  chainId: string
  /** The REST server. */
  lcd: string
  /** `denom` for one unit of gas. */
  gasPrice: number
  symbol: string
}

export const COSMOS_CHAINS: readonly CosmosChain[] = [
  {
    id: 'cosmoshub',
    name: 'Cosmos Hub',
    hrp: 'cosmos',
    coinType: 118,
    curve: 'secp256k1',
    denom: 'uatom',
    decimals: 6,
    chainId: 'cosmoshub-4',
    lcd: cosmos.cosmoshub,
    gasPrice: 0.025,
    symbol: 'ATOM',
  },
  {
    id: 'osmosis',
    name: 'Osmosis',
    hrp: 'osmo',
    coinType: 118,
    curve: 'secp256k1',
    denom: 'uosmo',
    decimals: 6,
    chainId: 'osmosis-1',
    lcd: cosmos.osmosis,
    gasPrice: 0.025,
    symbol: 'OSMO',
  },
  {
    id: 'celestia',
    name: 'Celestia',
    hrp: 'celestia',
    coinType: 118,
    curve: 'secp256k1',
    denom: 'utia',
    decimals: 6,
    chainId: 'celestia',
    lcd: cosmos.celestia,
    gasPrice: 0.02,
    symbol: 'TIA',
  },
  {
    id: 'dydx',
    name: 'dYdX',
    hrp: 'dydx',
    coinType: 118,
    curve: 'secp256k1',
    denom: 'adydx',
    decimals: 18,
    chainId: 'dydx-mainnet-1',
    lcd: cosmos.dydx,
    gasPrice: 12_500_000_000,
    symbol: 'DYDX',
  },
  {
    id: 'injective',
    name: 'Injective',
    hrp: 'inj',
    coinType: 60,
    curve: 'eth_secp256k1',
    denom: 'inj',
    decimals: 18,
    chainId: 'injective-1',
    lcd: cosmos.injective,
    gasPrice: 500_000_000,
    symbol: 'INJ',
  },
]

export function cosmosChain(id: string): CosmosChain {
  const chain = COSMOS_CHAINS.find((one) => one.id === id)
  if (!chain) throw new Error(`Unknown Cosmos chain: ${id}`)
  return chain
}

export function isCosmosAddress(chain: Pick<CosmosChain, 'hrp'>, text: string): boolean {
  const address = attempt(() => fromBech32(text.trim()))
  return address?.prefix === chain.hrp && address.bytes.length === 20
}
