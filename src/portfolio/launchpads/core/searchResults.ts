/*
 * Maps a coin of either launchpad to the one result shape that token search uses, working out
 * price and liquidity with each launchpad's own helpers. Chain, decimals and source are constants,
 * as each launchpad stands for one chain here. The price may be null, but liquidity is always a
 * number.
 */
import type { TokenSearchResult } from '#portfolio/search/core/tokenSearchResult.ts'

import { NADFUN_DECIMALS, nadFunLiquidityUsd, nadFunPrice, type NadFunToken } from './nadFunToken.ts'
import { PUMP_FUN_DECIMALS, type PumpFunCoin, pumpFunLiquidityUsd, pumpFunPrice } from './pumpFunCoin.ts'

export function pumpFunSearchResult(coin: PumpFunCoin): TokenSearchResult {
  return {
    chainId: 'solana',
    chainName: 'Solana',
    address: coin.mint,
    symbol: coin.symbol,
    name: coin.name,
    decimals: PUMP_FUN_DECIMALS,
    decimalsTrusted: true,
    priceUsd: pumpFunPrice(coin),
    liquidityUsd: pumpFunLiquidityUsd(coin),
    source: 'pumpfun',
    pumpFun: true,
    ...(coin.image_uri && { logoUrl: coin.image_uri }),
  }
}

export function nadFunSearchResult(token: NadFunToken): TokenSearchResult {
  // An unknown reserve or MON price counts as no liquidity.
  return {
    chainId: 'monad',
    chainName: 'Monad',
    address: token.address,
    symbol: token.symbol,
    name: token.name,
    decimals: NADFUN_DECIMALS,
    decimalsTrusted: true,
    priceUsd: nadFunPrice(token),
    liquidityUsd: nadFunLiquidityUsd(token) ?? 0,
    source: 'nadfun',
    nadFun: true,
    ...(token.imageUrl && { logoUrl: token.imageUrl }),
  }
}
