import { coinNetwork } from '#core/chains/coinNetworks.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'

import { knownChain } from './knownChain.ts'

/** A transaction in its network's explorer; empty without one. */
export function transactionPage(chainId: string, hash: string): string {
  if (!hash) return ''
  const explorer = knownChain(chainId)?.explorer
  if (explorer) return `${explorer}/tx/${hash}`
  return explorerLink(coinNetwork(chainId)?.page ?? '', hash)
}
