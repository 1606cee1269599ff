import type { ParsedSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'

export function signerIndexOf({ staticKeys, numRequiredSigs }: ParsedSolanaMessage, address: string): number {
  return staticKeys.slice(0, numRequiredSigs).indexOf(address)
}
