/*
 * Turns what is known about a token into a list of picture addresses to try in turn, without
 * fetching any. A coin is looked up by its network, a token by its contract address, and the
 * symbol adds candidates only for coins and verified tokens. Each helper gives a falsy value when
 * its source has nothing, and one filter at the end drops those, so order in the array is order of
 * preference. An empty list means there is no picture to try.
 */
import { chainById } from '#core/chains/chains.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { monadTokens } from '#config/deployment/monadTokens.ts'
import { networkFacts } from '#config/deployment/networks.ts'
import { pictures } from '#config/deployment/pictures.ts'
import { hexToBytes, isHex } from '#lib/encoding/hex.ts'

export interface TokenPicture {
  symbol: string
  chainId?: string | undefined
  /** "native" or nothing means the network's own coin. */
  address?: string | undefined
  /** The picture that the source of the token named. */
  imageUrl?: string | undefined
  /**
   * Any contract can take a famous symbol, so only a `verified` one is pictured by it, and a `lookalike` gets no
   * picture. `TokenMark` in portfolio decides this.
   */
  trust?: 'verified' | 'lookalike' | undefined
}

/** The addresses at which a picture of this coin may be, best first. */
export function tokenImageCandidates({ symbol, chainId, address, imageUrl, trust }: TokenPicture): string[] {
  // Comes before everything else, so that even an `imageUrl` supplied with a lookalike is dropped.
  if (trust === 'lookalike') return []
  // A token with an address and no `trust` can still get pictures by address or `imageUrl`, but
  // none by its symbol.
  const bySymbol = isCoin(address) || trust === 'verified'
  const own = bySymbol && OWN_PICTURES[symbol.toUpperCase()]
  return [
    imageUrl,
    own && `/icons/${own}.png`,
    ...(isCoin(address) ? [coinPicture(chainId)] : tokenPictures(chainId, address)),
    bySymbol && symbolPicture(symbol),
  ].filter((url): url is string => !!url)
}

/**
 * As a type guard it also narrows the other branch to a plain string, which `tokenPictures`
 * requires.
 */
export function isCoin(address: string | undefined): address is undefined | '' | 'native' {
  return !address || address === 'native'
}

const { trustWallet, dexScreener, coinCap } = pictures

const OWN_PICTURES: Readonly<Record<string, string>> = { QTC: 'quantus', ALGO: 'algorand', STRK: 'starknet' }
/**
 * The picture names double as chain ids: a coin on chain 'starknet' gets `/icons/starknet.png`
 * whatever its symbol.
 */
const OWN_CHAINS: ReadonlySet<string> = new Set(Object.values(OWN_PICTURES))

/**
 * Keyed by this app's chain ids; a chain that is absent simply gets no Trust Wallet candidate for
 * its tokens.
 */
const TRUSTWALLET_CHAIN_FOLDERS: Readonly<Record<string, string>> = {
  ethereum: 'ethereum',
  base: 'base',
  arbitrum: 'arbitrum',
  optimism: 'optimism',
  bnb: 'smartchain',
  polygon: 'polygon',
  avalanche: 'avalanchec',
}

/** NEAR stands under the id of its network. */
const CHAIN_LOGOS: Readonly<Record<string, string>> = {
  ETH: 'ethereum/info',
  SOL: 'solana/info',
  BNB: 'smartchain/info',
  POL: 'polygon/info',
  AVAX: 'avalanchec/info',
  USDT0: 'ethereum/assets/0xdAC17F958D2ee523a2206206994597C13D831ec7',
  xDAI: 'xdai/info',
  MNT: 'mantle/info',
  CELO: 'celo/info',
  CRO: 'cronos/info',
  near: 'near/info',
}

/**
 * Goes by the network and not by the token's symbol, so networks that share a gas token share a
 * logo: 'opbnb' has BNB and ends at `smartchain/info`.
 */
function coinPicture(chainId: string | undefined): string | undefined {
  if (!chainId) return undefined
  if (OWN_CHAINS.has(chainId)) return `/icons/${chainId}.png`
  // Monad's coin borrows the picture of its wrapped token, looked up by that token's contract.
  if (chainId === 'monad') return dexScreenerPicture('monad', monadTokens.WMON.toLowerCase())
  // The id itself is the key when the chain is not found, which is how the lower-case `near` entry
  // is reached.
  const path = CHAIN_LOGOS[chainById(chainId)?.gasToken.symbol ?? chainId]
  return path && trustWalletPicture(path)
}

/** Robinhood Chain's tokens have no pictures there. */
const { robinhood: _, ...DEXSCREENER_IMAGE_CHAINS } = networkFacts(({ names }) => names?.dexScreener)

function tokenPictures(chainId: string | undefined, address: string): (string | undefined)[] {
  if (!chainId) return []
  // Handled before the hex check, which a Solana address would fail, and with its case kept,
  // because case is significant in base58.
  if (chainId === 'solana') {
    return [dexScreenerPicture('solana', address), trustWalletPicture(`solana/assets/${address}`)]
  }
  // Whatever is not a 20-byte hex address, such as 'wrap.near', has no candidate by address.
  if (!isHex(address, 20)) return []
  const folder = TRUSTWALLET_CHAIN_FOLDERS[chainId]
  const name = DEXSCREENER_IMAGE_CHAINS[chainId]
  // The two stores want different spellings of one address: checksum case for Trust Wallet, lower
  // case for DexScreener.
  return [
    folder && trustWalletPicture(`${folder}/assets/${evmAddress(hexToBytes(address))}`),
    name && dexScreenerPicture(name, address.toLowerCase()),
  ]
}

/**
 * Keys must be upper case, because the symbol is upper-cased before the lookup; most entries lead
 * a wrapped token to the coin it wraps.
 */
const COINCAP_SYMBOL_ALIASES: Readonly<Record<string, string>> = {
  WETH: 'eth',
  WBTC: 'wbtc',
  USDT0: 'usdt',
  WMON: 'mon',
  MON: 'mon',
  WBNB: 'bnb',
  WAVAX: 'avax',
  WPOL: 'pol',
  POL: 'pol',
  WBERA: 'bera',
  WS: 's',
  WHYPE: 'hype',
  WMNT: 'mnt',
  WCRO: 'cro',
  WSEI: 'sei',
  WPLUME: 'plume',
  WXDAI: 'xdai',
  XDAI: 'xdai',
}

function symbolPicture(symbol: string): string | undefined {
  // 'USDC.e' has no alias and becomes 'usdce'; 'WSEI' becomes 'sei'; '?' loses its only character
  // and ends as an empty name, which yields no candidate.
  const name = (COINCAP_SYMBOL_ALIASES[symbol.toUpperCase()] ?? symbol)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '')
  return name && coinCap && `${coinCap}/assets/icons/${name}@2x.png`
}

/**
 * An empty base switches the store off: the result is falsy and is filtered out of the list.
 */
const trustWalletPicture = (path: string) => trustWallet && `${trustWallet}/${path}/logo.png`
const dexScreenerPicture = (chain: string, address: string) =>
  dexScreener && `${dexScreener}/ds-data/tokens/${chain}/${address}.png`
