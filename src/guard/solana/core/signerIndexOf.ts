import type { ParsedSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'

/** The address's position among the required signers, or -1. */
export function signerIndexOf({ staticKeys, numRequiredSigs }: ParsedSolanaMessage, address: string): number {
  return staticKeys.slice(0, numRequiredSigs).indexOf(address)
}
