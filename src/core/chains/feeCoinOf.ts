import { chainById } from './chains.ts'
import { COINS } from './coinNetworks.ts'

interface FeeCoin {
  readonly symbol: string
  readonly decimals: number
  /** The network's name. */
  readonly chain: string
}

export function feeCoinOf(network: string): FeeCoin {
  const chain = chainById(network)
  if (chain) return { ...chain.gasToken, chain: chain.name }
  const { name = network, symbol = '', decimals = 18 } = COINS.find(({ id }) => id === network) ?? {}
  return { symbol, decimals, chain: name }
}
