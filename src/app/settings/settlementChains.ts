/** The networks that can be the wallet's home; the first is where a new wallet starts. */
export const SETTLEMENT_CHAIN_IDS = ['monad', 'solana', 'robinhood', 'base', 'bnb'] as const
export type SettlementChainId = (typeof SETTLEMENT_CHAIN_IDS)[number]

export interface SettlementChain {
  readonly chainId: SettlementChainId
  readonly symbol: string
  /** Short enough for a tab. */
  readonly label: string
  readonly name: string
}

export const SETTLEMENT_CHAINS: Readonly<Record<SettlementChainId, SettlementChain>> = {
  monad: { chainId: 'monad', symbol: 'MON', label: 'MON', name: 'Monad' },
  solana: { chainId: 'solana', symbol: 'SOL', label: 'SOL', name: 'Solana' },
  robinhood: { chainId: 'robinhood', symbol: 'ETH', label: 'RH', name: 'Robinhood Chain' },
  base: { chainId: 'base', symbol: 'ETH', label: 'BASE', name: 'Base' },
  bnb: { chainId: 'bnb', symbol: 'BNB', label: 'BNB', name: 'BNB Chain' },
}

/** The native coin of each home network. */
export const SETTLEMENT_TOKENS = SETTLEMENT_CHAIN_IDS.map((id) => ({
  chainId: id,
  symbol: SETTLEMENT_CHAINS[id].symbol,
}))
