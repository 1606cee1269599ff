/** Contracts that only show a network's own coin as a token. Listed beside the coin, its money would count twice. */
const NATIVE_MIRROR_TOKENS: Readonly<Record<string, readonly string[]>> = {
  arc: ['0x3600000000000000000000000000000000000000'],
  stable: ['0x779ded0c9e1022225f8e0630b35a9b54be713736'],
  'arc-testnet': ['0x3600000000000000000000000000000000000000'],
}

export function isNativeMirrorToken(chainId: string, address: string): boolean {
  return NATIVE_MIRROR_TOKENS[chainId]?.includes(address.toLowerCase()) ?? false
}

export function withoutNativeMirrors<Token extends { readonly address: string }>(
  chainId: string,
  tokens: readonly Token[],
): Token[] {
  return tokens.filter(({ address }) => !isNativeMirrorToken(chainId, address))
}
