/*
 * Builds a table once at load, from the exchange's network code to the tokens that the intents
 * network can swap there, and looks tickers up in it. Entries come from shared origins filtered by
 * chain, a ready Monad list, and ids written out here. `planPrivateSwap` looks up both the paid
 * and the delivered coin, and doesn't ask the intents rail when either is undefined.
 */
import { INTENT_MONAD, INTENT_ORIGINS } from '#intents/core/fixedAssets.ts'
import type { IntentAsset } from '#intents/core/intentTokens.ts'

const ofChain = (chainId: string) => INTENT_ORIGINS.filter((asset) => asset.chainId === chainId)
const asset = (id: string, symbol: string, decimals: number, chainId: string) => ({
  id,
  symbol,
  decimals,
  chainId,
})
/**
 * Fixes six decimals, as USDC and USDT have in the entries below. A token with other decimals has
 * to go through `asset`.
 */
const token = (symbol: string, chainId: string, id: string) => asset(`nep141:${id}`, symbol, 6, chainId)

/** What the intents network carries, by the exchange's code of the network. Monero is not among it. */
const INTENTS_PRIVACY_ASSETS = new Map<string, readonly IntentAsset[]>(
  Object.entries({
    SOL: [
      ...ofChain('solana'),
      token('USDC', 'solana', 'sol-5ce3bf3a31af18be40ba30f721101b4341690186.omft.near'),
    ],
    ETH: [
      asset('nep141:eth.omft.near', 'ETH', 18, 'ethereum'),
      token('USDC', 'ethereum', 'eth-0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48.omft.near'),
      token('USDT', 'ethereum', 'eth-0xdac17f958d2ee523a2206206994597c13d831ec7.omft.near'),
    ],
    BASE: [
      asset('nep141:base.omft.near', 'ETH', 18, 'base'),
      token('USDC', 'base', 'base-0x833589fcd6edb6e08f4c7c32d4f71b54bda02913.omft.near'),
    ],
    ARBITRUM: [
      asset('nep141:arb.omft.near', 'ETH', 18, 'arbitrum'),
      token('USDC', 'arbitrum', 'arb-0xaf88d065e77c8cc2239327c5edb3a432268e5831.omft.near'),
    ],
    MONAD: INTENT_MONAD,
    ZEC: ofChain('zcash'),
    XRP: ofChain('xrp'),
    TRX: [asset('nep141:tron.omft.near', 'TRX', 6, 'tron')],
    XLM: [
      asset(
        'nep245:v2_1.omni.hot.tg:1100_111bzQBB5v7AhLyPMDwS8uJgQV24KaAPXtwyVWu2KXbbfQU6NXRCz',
        'XLM',
        7,
        'stellar',
      ),
    ],
    NEAR: [
      ...ofChain('near'),
      token('USDC', 'near', '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1'),
    ],
  }),
)

/** The asset behind a ticker on a network, both as the exchange writes them, in any case. */
export function intentsAssetFor(code: string, network: string): IntentAsset | undefined {
  const onNetwork = INTENTS_PRIVACY_ASSETS.get(network.toUpperCase())
  // Only the asked ticker is raised to upper case, so a symbol in the table must be stored in
  // capitals to be found.
  return onNetwork?.find(({ symbol }) => symbol === code.toUpperCase())
}
