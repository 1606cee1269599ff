/*
 * Keeps the built-in Starknet tokens and answers questions about a token by its address. The list
 * is derived from the keyed table, so an entry added there also reaches coreStarknetToken and
 * isVerifiedStarknetToken, while the pay tokens are picked by hand. Addresses are compared through
 * sameStarknetAddr, not as plain text.
 */
import { sameStarknetAddr } from './starknetAddressText.ts'

export interface StarknetToken {
  /** In normal form. */
  readonly address: string
  readonly symbol: string
  readonly name: string
  /**
   * Places between the raw amount and the shown one: with 6, a raw 1500000 is 1.5.
   */
  readonly decimals: number
  readonly logo?: string
  /** AVNU's: "Verified", "Unknown", "Unruggable", … */
  readonly tags: readonly string[]
  readonly coingeckoId?: string
  readonly dailyVolumeUsd?: number
}

/** What it takes to move a token and to name the amount. */
export type StarknetAsset = Pick<StarknetToken, 'address' | 'symbol' | 'decimals'>

/**
 * USDC and USDCE share one coingeckoId, so that id can't tell these tokens apart; the address can.
 */
export const STARKNET_TOKENS = {
  STRK: builtIn(
    'STRK',
    'Starknet',
    18,
    'starknet',
    '0x04718f5a0fc34cc1af16a1cdee98ffb20c31f5cd61d6ab07201858f4287c938d',
  ),
  ETH: builtIn(
    'ETH',
    'Ether',
    18,
    'ethereum',
    '0x049d36570d4e46f48e99674bd3fcc84644ddd6b96f7c741b1562b82f9e004dc7',
  ),
  USDC: builtIn(
    'USDC',
    'USD Coin',
    6,
    'usd-coin',
    '0x033068f6539f8e6e6b131e6b2b814e6c34a5224bc66947c47dab9dfee93b35fb',
  ),
  USDCE: builtIn(
    'USDC.e',
    'Bridged USDC',
    6,
    'usd-coin',
    '0x053c91253bc9682c04929ca02ed00b3e423f6710d2ee7e0d5ebb06f3ecf368a8',
  ),
  USDT: builtIn(
    'USDT',
    'Tether USD',
    6,
    'tether',
    '0x068f5c6a61780768455de69077e07e89787839bf8166decfbf92b645209c0fb8',
  ),
}

export const STARKNET_CORE_TOKENS: readonly StarknetToken[] = Object.values(STARKNET_TOKENS)

/** What a trade is paid with, or paid out in. */
export const STARKNET_PAY_TOKENS = [STARKNET_TOKENS.STRK, STARKNET_TOKENS.ETH, STARKNET_TOKENS.USDC] as const

export function coreStarknetToken(address: string): StarknetToken | undefined {
  return STARKNET_CORE_TOKENS.find((token) => sameStarknetAddr(token.address, address))
}

export const isStrk = (address: string): boolean => sameStarknetAddr(address, STARKNET_TOKENS.STRK.address)

/**
 * A built-in address passes even with empty tags; for any other, a tag must be spelled exactly
 * "Verified".
 */
export function isVerifiedStarknetToken({ address, tags }: Pick<StarknetToken, 'address' | 'tags'>): boolean {
  return tags.includes('Verified') || coreStarknetToken(address) !== undefined
}

function builtIn(
  symbol: string,
  name: string,
  decimals: number,
  coingeckoId: string,
  address: string,
): StarknetToken {
  return { address, symbol, name, decimals, coingeckoId, tags: ['Verified'] }
}
