/*
 * Pairs chain ids with chains that run on the one clock the caller hands in. The Cosmos networks
 * differ in settings alone, so a table holds them and one builder turns each row into a chain. The
 * other builders are called one by one, and the UTXO builder hands back ready pairs that are
 * spread into the same list.
 */
import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { algorandChain } from './algorand.ts'
import { aptosChain } from './aptos.ts'
import { cosmosChain, type CosmosNetwork } from './cosmos.ts'
import { midnightChain } from './midnight.ts'
import { moneroChain } from './monero/chain.ts'
import { nearChain } from './near/chain.ts'
import { quantusChain } from './quantus.ts'
import { starknetChain } from './starknet.ts'
import { stellarChain } from './stellar.ts'
import { suiChain } from './sui/chain.ts'
import { tonChain } from './ton.ts'
import { tronChain } from './tron.ts'
import { utxoChains } from './utxo/chain.ts'
import { xrpChain } from './xrp.ts'

/**
 * The key becomes the chain's id. `gasPrice` counts in `denom`, the smallest unit, so it grows
 * with `decimals`: 200,000 gas costs at least 1,000 uatom at 0.005, but 2,500,000,000,000,000
 * adydx at 12,500,000,000, which is 0.0025 DYDX.
 */
const COSMOS: Readonly<Record<string, CosmosNetwork>> = {
  cosmoshub: {
    title: 'Cosmos Hub',
    symbol: 'ATOM',
    decimals: 6,
    denom: 'uatom',
    prefix: 'cosmos',
    chainId: 'cosmoshub-4',
    gasPrice: 0.005,
  },
  osmosis: {
    title: 'Osmosis',
    symbol: 'OSMO',
    decimals: 6,
    denom: 'uosmo',
    prefix: 'osmo',
    chainId: 'osmosis-1',
    gasPrice: 0.0025,
    tokens: {
      USDC: { asset: 'ibc/D189335C6E4A68B513C10AB227BF1C1D38C746766278BA3EEB4FB14124F1D858', decimals: 6 },
    },
  },
  celestia: {
    title: 'Celestia',
    symbol: 'TIA',
    decimals: 6,
    denom: 'utia',
    prefix: 'celestia',
    chainId: 'celestia',
    gasPrice: 0.004,
  },
  dydx: {
    title: 'dYdX',
    symbol: 'DYDX',
    decimals: 18,
    denom: 'adydx',
    prefix: 'dydx',
    chainId: 'dydx-mainnet-1',
    gasPrice: 12_500_000_000,
  },
  injective: {
    title: 'Injective',
    symbol: 'INJ',
    decimals: 18,
    denom: 'inj',
    prefix: 'inj',
    chainId: 'injective-1',
    gasPrice: 160_000_000,
    likeEvm: true,
  },
}

/** The chains that are neither EVM networks nor Solana, each a ledger of our own. */
export function coins(clock: Clock): readonly (readonly [string, Chain])[] {
  // `as const` keeps each mapped Cosmos entry a pair; without it the type would widen to an array
  // of strings and chains.
  return [
    ['algorand', algorandChain(clock)],
    ['aptos', aptosChain(clock)],
    ...Object.entries(COSMOS).map(([id, network]) => [id, cosmosChain(clock, network)] as const),
    ['midnight', midnightChain(clock)],
    ['monero', moneroChain(clock)],
    ['near', nearChain(clock)],
    ['quantus', quantusChain(clock)],
    ['starknet', starknetChain(clock)],
    ['stellar', stellarChain(clock)],
    ['sui', suiChain(clock)],
    ['ton', tonChain(clock)],
    ['tron', tronChain(clock)],
    ...utxoChains(clock),
    ['xrp', xrpChain(clock)],
  ]
}
