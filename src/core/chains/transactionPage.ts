import { chainById } from './chains.ts'
import { coinNetwork } from './coinNetworks.ts'
import { explorerLink } from './explorerLink.ts'

/** A transaction in its built-in network's explorer; empty without one. */
export function transactionPage(chainId: string, hash: string): string {
  if (!hash) return ''
  const explorer = chainById(chainId)?.explorer
  if (explorer) return `${explorer}/tx/${hash}`
  return explorerLink(coinNetwork(chainId)?.page ?? '', hash)
}
