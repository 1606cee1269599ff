import type { IntentToken } from '#intents/core/intentTokens.ts'

export function intentTokenOption({ id, symbol, chainId, chainName, contract }: IntentToken) {
  return { key: id, symbol, chainId, chainName, address: contract ?? 'native' }
}
