/** Contracts that only show a network's own coin as a token. Listed beside the coin, its money would count twice. */
const NATIVE_MIRROR_TOKENS: Readonly<Record<string, readonly string[]>> = {
  arc: ['0x3600000000000000000000000000000000000000'],
  stable: ['0x779ded0c9e1022225f8e0630b35a9b54be713736'],
  'arc-testnet': ['0x3600000000000000000000000000000000000000'],
  celo: ['0x471ece3750da237f93b8e339c536989b8978a438'],
}

/** Reserved addresses, which mean the same on every network that has them, also on one that a person added. */
const SYSTEM_MIRRORS: ReadonlySet<string> = new Set([
  '0x0000000000000000000000000000000000001010', // Polygon
  '0xdeaddeaddeaddeaddeaddeaddeaddeaddead0000', // the OP Stack
  '0x000000000000000000000000000000000000800a', // the ZK Stack
  '0x0000000000000000000000000000000000000802', // Moonbeam
])

export function isNativeMirrorToken(chainId: string, address: string): boolean {
  const written = address.toLowerCase()
  return SYSTEM_MIRRORS.has(written) || (NATIVE_MIRROR_TOKENS[chainId]?.includes(written) ?? false)
}

export function withoutNativeMirrors<Token extends { readonly address: string }>(
  chainId: string,
  tokens: readonly Token[],
): Token[] {
  return tokens.filter(({ address }) => !isNativeMirrorToken(chainId, address))
}
