/*
 * Builds the lists of tokens and pools that the market services look things up in, once, when the
 * module loads. Tokens, wrapped coins and mints become listings, and each listing becomes the base
 * of one pool. LISTINGS must therefore be complete before POOLS is made from it. The two name
 * tables at the end lead from a service's name for a network to the id used in the listings.
 */
import { createHash } from 'node:crypto'

import { getBase58Decoder } from '@solana/kit'

import { NETWORKS } from '#world/networks.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import { MINTS } from '#world/solana/mints.ts'

/** A token as market services know it: what it is, and where it trades. */
export interface Listing {
  /**
   * The id used by NETWORKS and TOKENS, not a service's name for the network.
   */
  network: string
  address: string
  symbol: string
  name: string
  decimals: number
}

const WRAPPED_SOL: Listing = {
  network: 'solana',
  address: 'So11111111111111111111111111111111111111112',
  symbol: 'SOL',
  name: 'Wrapped SOL',
  decimals: 9,
}

/** Coins without a token of ours are priced under the address of their wrapped form. */
const WRAPPED: Readonly<Record<string, string>> = {
  robinhood: '0x0Bd7D308f8E1639FAb988df18A8011f41EAcAD73',
  arbitrum: '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1',
  optimism: '0x4200000000000000000000000000000000000006',
  bnb: '0xbb4CdB9CBd36B01bD1cBaEBF2De08d9173bc095c',
  polygon: '0x0d500B1D8E8ef31E21C99d1Db9A6444d3ADf1270',
  avalanche: '0xB31f66AA3C1e785363F0875A1B74E27b85FD66c7',
  berachain: '0x6969696969696969696969696969696969696969',
  sonic: '0x039e2fB66102314Ce7b64Ce5Ce3E5183bc94aD38',
  hyperevm: '0x5555555555555555555555555555555555555555',
  unichain: '0x4200000000000000000000000000000000000006',
  linea: '0xe5D7C2a44FfDDf6b295A15c148167daaAf5Cf34f',
  scroll: '0x5300000000000000000000000000000000000004',
  blast: '0x4300000000000000000000000000000000000004',
  mantle: '0x78c1b0C915c4FAA5FffA6CAbf0219Da63d7f4cb8',
  mode: '0x4200000000000000000000000000000000000006',
  gnosis: '0xe91D153E0b41518A2Ce8Dd3D7944Fa863463a97d',
  celo: '0x471EcE3750Da237f93B8E339c536989b8978a438',
  sei: '0xE30feDd158A2e3b13e9badaeABaFc5516e95e8C7',
  opbnb: '0x4200000000000000000000000000000000000006',
  cronos: '0x5C7F8A570d578ED84E63fdFA7b1eE72dEae1AE23',
  worldchain: '0x4200000000000000000000000000000000000006',
  plume: '0xEa237441c92CAe6FC17Caaf9a7acB3f953be4bd1',
}

/**
 * Tokens on a curve are left out, so they get no pool either. Order counts, since lookups and the
 * choice of a quote take the first match.
 */
export const LISTINGS: readonly Listing[] = [
  ...Object.entries(TOKENS).flatMap(([network, tokens]) =>
    tokens
      .filter(({ onCurve }) => !onCurve)
      .map(({ address, symbol, name, decimals }) => ({ network, address, symbol, name, decimals })),
  ),
  ...NETWORKS.flatMap(({ id, symbol }) => {
    const address = WRAPPED[id]
    // A wrapped coin that TOKENS already has must not be listed again, or it would get a second
    // pool and could be its own rival. Case is ignored because the two places may write the
    // address differently.
    const isToken = TOKENS[id]?.some((one) => one.address.toLowerCase() === address?.toLowerCase())
    return address && !isToken
      ? [{ network: id, address, symbol, name: `Wrapped ${symbol}`, decimals: 18 }]
      : []
  }),
  WRAPPED_SOL,
  ...MINTS.filter(({ onCurve }) => !onCurve).map(({ address, symbol, name, decimals }) => ({
    network: 'solana',
    address,
    symbol,
    name,
    decimals,
  })),
]

/**
 * Ignores case, so the checksummed and the lower-case form of an EVM address lead to the same
 * listing.
 */
export function listing(network: string, address: string): Listing | undefined {
  return LISTINGS.find(
    (one) => one.network === network && one.address.toLowerCase() === address.toLowerCase(),
  )
}

/** Every token trades in one pool: against the network's dollar coin, which itself trades against the wrapped coin. */
export interface Pool {
  address: string
  base: Listing
  /** Nothing where the network has no second token. */
  quote: Listing | undefined
}

/**
 * One pool for each listing, in the same order. The function that makes addresses may stand
 * further down because function declarations are hoisted.
 */
export const POOLS: readonly Pool[] = LISTINGS.map((base) => {
  const rivals = LISTINGS.filter((one) => one.network === base.network && one !== base)
  // USDC isn't among its own rivals, so it falls through to the wrapped coin, while another token
  // beside it gets USDC. With neither on the network there is no quote.
  const quote =
    rivals.find(({ symbol }) => symbol === 'USDC') ?? rivals.find(({ name }) => name.startsWith('Wrapped'))
  return { address: poolAddress(base), base, quote }
})

/**
 * Here case counts: pool addresses are made in lower case for EVM networks, and base58 tells the
 * cases apart.
 */
export function poolAt(network: string, address: string): Pool | undefined {
  return POOLS.find((one) => one.base.network === network && one.address === address)
}

/** Written as addresses are on that network. */
function poolAddress({ network, address }: Listing): string {
  // The address depends on nothing but network and token, so it is the same in every run, and
  // changing this text would move every pool. The hash has 32 bytes, the length of a Solana
  // address; elsewhere the first 20 are written as 40 hex digits.
  const hash = createHash('sha256').update(`pool ${network} ${address}`).digest()
  return network === 'solana' ? getBase58Decoder().decode(hash) : `0x${hash.toString('hex', 0, 20)}`
}

/** The names that market services give to networks; a network without one is unknown to them. */
export const DEXSCREENER: Readonly<Record<string, string>> = {
  monad: 'monad',
  ethereum: 'ethereum',
  solana: 'solana',
  robinhood: 'robinhood',
  base: 'base',
  arbitrum: 'arbitrum',
  optimism: 'optimism',
  bsc: 'bnb',
  polygon: 'polygon',
  avalanche: 'avalanche',
  berachain: 'berachain',
  sonic: 'sonic',
  hyperevm: 'hyperevm',
  unichain: 'unichain',
  linea: 'linea',
  scroll: 'scroll',
  blast: 'blast',
  mantle: 'mantle',
  seiv2: 'sei',
  celo: 'celo',
  gnosischain: 'gnosis',
  mode: 'mode',
  opbnb: 'opbnb',
  cronos: 'cronos',
  worldchain: 'worldchain',
  near: 'near',
}

/**
 * From the service's name to ours, as "polygon_pos" to "polygon". It is also read backwards to
 * write ids, so two names for one network would leave just the later one in use there.
 */
export const GECKOTERMINAL: Readonly<Record<string, string>> = {
  eth: 'ethereum',
  solana: 'solana',
  monad: 'monad',
  robinhood: 'robinhood',
  base: 'base',
  arbitrum: 'arbitrum',
  optimism: 'optimism',
  bsc: 'bnb',
  polygon_pos: 'polygon',
  avax: 'avalanche',
  xdai: 'gnosis',
  mode: 'mode',
  opbnb: 'opbnb',
  'plume-network': 'plume',
  berachain: 'berachain',
  sonic: 'sonic',
  hyperevm: 'hyperevm',
  unichain: 'unichain',
  linea: 'linea',
  scroll: 'scroll',
  blast: 'blast',
  mantle: 'mantle',
  celo: 'celo',
  cronos: 'cronos',
  'sei-evm': 'sei',
  'world-chain': 'worldchain',
}
