import type { IntentToken } from '#intents/core/intentTokens.ts'

/** A coin of NEAR Intents for the picker. */
export function intentTokenOption({ id, symbol, chainId, chainName, contract }: IntentToken) {
  return { key: id, symbol, chainId, chainName, address: contract ?? 'native' }
}
