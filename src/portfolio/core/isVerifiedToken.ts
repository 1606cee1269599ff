import { coreStarknetToken } from '#core/chains/starknet/starknetTokens.ts'

import { BUNDLED_TOKENS } from './bundledTokens.ts'

const VERIFIED: ReadonlySet<string> = new Set([
  ...BUNDLED_TOKENS.map(({ chainId, address }) => `${chainId}:${address.toLowerCase()}`),
  'near:native',
  'quantus:native',
  'starknet:native',
  'algorand:native',
  'algorand:31566704', // USDC
  'algorand:312769', // USDT
])

/** Whether the wallet knows this token by its address. A symbol proves nothing. */
export function isVerifiedToken(chainId: string, address: string): boolean {
  if (chainId === 'starknet' && coreStarknetToken(address)) return true
  return VERIFIED.has(`${chainId}:${address.toLowerCase()}`)
}
