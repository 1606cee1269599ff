/**
 * Contracts that only show a network's own coin as a token, with their decimals. Listed beside the coin, its money would count
 * twice.
 */
const NATIVE_MIRROR_TOKENS: Readonly<Record<string, Readonly<Record<string, number>>>> = {
  arc: { '0x3600000000000000000000000000000000000000': 6 },
  stable: { '0x779ded0c9e1022225f8e0630b35a9b54be713736': 6 },
  'arc-testnet': { '0x3600000000000000000000000000000000000000': 6 },
  celo: { '0x471ece3750da237f93b8e339c536989b8978a438': 18 },
}

/** Reserved addresses, which mean the same on every network that has them, also on one that a person added. */
const SYSTEM_MIRRORS: ReadonlySet<string> = new Set([
  '0x0000000000000000000000000000000000001010', // Polygon
  '0xdeaddeaddeaddeaddeaddeaddeaddeaddead0000', // the OP Stack
  '0x000000000000000000000000000000000000800a', // the ZK Stack
  '0x0000000000000000000000000000000000000802', // Moonbeam
])

/** Nothing for a token of its own. */
export function nativeMirrorDecimals(chainId: string, address: string): number | undefined {
  const written = address.toLowerCase()
  return SYSTEM_MIRRORS.has(written) ? 18 : NATIVE_MIRROR_TOKENS[chainId]?.[written]
}

export const isNativeMirrorToken = (chainId: string, address: string): boolean =>
  nativeMirrorDecimals(chainId, address) !== undefined

export function withoutNativeMirrors<Token extends { readonly address: string }>(
  chainId: string,
  tokens: readonly Token[],
): Token[] {
  return tokens.filter(({ address }) => !isNativeMirrorToken(chainId, address))
}
