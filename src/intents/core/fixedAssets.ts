// Assets that can be quoted without loading the catalogue.

import type { IntentAsset } from './intentTokens.ts'

export const SOL_INTENT_ASSET: IntentAsset = {
  id: 'nep141:sol.omft.near',
  symbol: 'SOL',
  decimals: 9,
  chainId: 'solana',
}

export const INTENT_ORIGINS: readonly IntentAsset[] = [
  { id: 'nep141:btc.omft.near', symbol: 'BTC', decimals: 8, chainId: 'bitcoin' },
  { id: 'nep141:zec.omft.near', symbol: 'ZEC', decimals: 8, chainId: 'zcash' },
  { id: 'nep141:doge.omft.near', symbol: 'DOGE', decimals: 8, chainId: 'dogecoin' },
  { id: 'nep141:ltc.omft.near', symbol: 'LTC', decimals: 8, chainId: 'litecoin' },
  { id: 'nep141:xrp.omft.near', symbol: 'XRP', decimals: 6, chainId: 'xrp' },
  SOL_INTENT_ASSET,
  { id: 'nep141:wrap.near', symbol: 'NEAR', decimals: 24, chainId: 'near' },
]

const ON_MONAD = 'nep245:v2_1.omni.hot.tg:143_'

export const INTENT_MONAD: readonly IntentAsset[] = [
  { id: `${ON_MONAD}11111111111111111111`, symbol: 'MON', decimals: 18, chainId: 'monad' },
  { id: `${ON_MONAD}2dmLwYWkCQKyTjeUPAsGJuiVLbFx`, symbol: 'USDC', decimals: 6, chainId: 'monad' },
  { id: `${ON_MONAD}4EJiJxSALvGoTZbnc8K7Ft9533et`, symbol: 'USDT0', decimals: 6, chainId: 'monad' },
]
