import { TRON_TOKENS } from './tron/tronTokens.ts'

/** Kinds of networks whose tokens the wallet sends, whatever they are. */
const WITH_TOKENS: ReadonlySet<string> = new Set(['evm', 'solana', 'near', 'sui', 'starknet', 'algorand'])

/**
 * Whether an asset that has arrived can leave again. Elsewhere the wallet sends only the network's own coin, which has no
 * address: a token would be stuck.
 */
export const canSendToken = (network: string, address: string | null): boolean =>
  address === null ||
  WITH_TOKENS.has(network) ||
  (network === 'tron' && TRON_TOKENS.some(({ contract }) => contract === address))
