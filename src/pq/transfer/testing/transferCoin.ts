import type { IntentToken } from '#intents/core/intentTokens.ts'

/** A coin as the intents network lists it, the native one of its network. */
export const transferCoin = (
  chainId: string,
  symbol: string,
  kind: IntentToken['kind'],
  decimals: number,
): IntentToken => ({
  id: chainId,
  symbol,
  decimals,
  chainId,
  blockchain: chainId,
  chainName: chainId,
  kind,
  contract: null,
  priceUsd: null,
})
