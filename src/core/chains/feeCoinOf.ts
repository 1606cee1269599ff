import { chainById } from './chains.ts'
import { COINS } from './coinNetworks.ts'

/** `chain` is the network's name. */
export function feeCoinOf(network: string): { readonly symbol: string; readonly chain: string } {
  const chain = chainById(network)
  const { name = network, symbol = '' } = chain
    ? { name: chain.name, symbol: chain.gasToken.symbol }
    : (COINS.find(({ id }) => id === network) ?? {})
  return { symbol, chain: name }
}
