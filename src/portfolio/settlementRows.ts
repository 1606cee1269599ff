import { SETTLEMENT_TOKENS } from '#app/settings/settlementChains.ts'
import { chainById } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { Portfolio, PortfolioRow, PortfolioToken } from './core/portfolio.ts'

const HOME_CHAIN_IDS: ReadonlySet<string> = new Set(SETTLEMENT_TOKENS.map(({ chainId }) => chainId))

export function isHomeNativeRow({ chainId, token }: PortfolioRow): boolean {
  return token.address === 'native' && HOME_CHAIN_IDS.has(chainId)
}

/**
 * For each home coin that the rows lack. A network that didn't answer gets none: what it holds isn't known, and that is
 * not zero.
 */
export function settlementPlaceholderRows(
  rows: readonly PortfolioRow[],
  { evmAddress, solanaAddress }: Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>,
  { chainErrors = [], pendingChains = [] }: Partial<Portfolio> = {},
): PortfolioRow[] {
  const present = new Set([
    ...rows.filter(isHomeNativeRow).map(({ chainId }) => chainId),
    ...chainErrors.map(({ chainId }) => chainId),
    ...pendingChains,
  ])
  return [...HOME_CHAIN_IDS].flatMap((chainId) => {
    const chain = present.has(chainId) ? undefined : chainById(chainId)
    const owner = chain?.kind === 'solana' ? solanaAddress : evmAddress
    if (!chain || !owner) return []
    return emptyRow(chain.name, { chainId, address: 'native', ...chain.gasToken })
  })
}

export const emptyRow = (chainName: string, token: PortfolioToken): PortfolioRow => ({
  chainId: token.chainId,
  chainName,
  token,
  raw: 0n,
  ui: 0,
  usd: 0,
  change24h: null,
  change7d: null,
  change30d: null,
  spark: null,
  acquired: false,
})
