import { chainById } from './chains.ts'

/** A transaction in its built-in network's explorer; empty without one. */
export function transactionPage(chainId: string, hash: string): string {
  const explorer = chainById(chainId)?.explorer
  return explorer && hash ? `${explorer}/tx/${hash}` : ''
}
