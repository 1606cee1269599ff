import { PQ_CONTRACTS, PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import { chainById } from '#core/chains/chains.ts'
import { QUANTUS_DECIMALS } from '#core/chains/quantus/quantusUnits.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'

/** The networks with a post-quantum vault, in the order in which they are shown. */
export const PQ_TRANSFER_CHAINS = ['monad', 'ethereum', 'quantus', 'near', 'bitcoin', 'solana'] as const

export type PqTransferChain = (typeof PQ_TRANSFER_CHAINS)[number]

const lacksContract: Readonly<Partial<Record<PqTransferChain, boolean>>> = {
  monad: !PQ_CONTRACTS,
  ethereum: !PQ_CONTRACTS,
  solana: !PQ_VAULT_PROGRAM_ID,
}

/** Those whose vault this build knows. */
export const OFFERED_PQ_CHAINS = PQ_TRANSFER_CHAINS.filter((chain) => !lacksContract[chain])

export const PQ_TRANSFER_CHAIN_NAMES: Readonly<Record<PqTransferChain, string>> = {
  monad: 'Monad',
  ethereum: 'Ethereum',
  quantus: 'Quantus',
  near: 'NEAR',
  bitcoin: 'Bitcoin',
  solana: 'Solana',
}

/** The signatures that guard each vault. Bitcoin's one-time keys have no name of their own. */
export const PQ_TRANSFER_SCHEMES: Readonly<Partial<Record<PqTransferChain, string>>> = {
  monad: 'SPHINCS+',
  ethereum: 'SPHINCS+',
  quantus: 'ML-DSA-87',
  near: 'ML-DSA-65',
  solana: 'SPHINCS+',
}

/** Contracts in lower case, with their decimals. Everywhere else only the network's own coin moves. */
const TOKENS: Readonly<Partial<Record<PqTransferChain, Readonly<Record<string, number>>>>> = {
  monad: {
    '0x754704bc059f8c67012fed69bc8a327a5aafb603': 6,
    '0xe7cd86e13ac4309349f30b3435a9d337750fc82d': 6,
  },
  ethereum: {
    '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48': 6,
    '0xdac17f958d2ee523a2206206994597c13d831ec7': 6,
  },
}

/** Of the networks' own coins. With those that a catalogue made up, a payment would be another one than was typed. */
const COIN_DECIMALS: Readonly<Record<PqTransferChain, number>> = {
  monad: 18,
  ethereum: 18,
  quantus: QUANTUS_DECIMALS,
  near: 24,
  bitcoin: 8,
  solana: 9,
}

/** What of the catalogue can leave and reach the vault of a network. */
export function pqTransferAssets(tokens: readonly IntentToken[], chain: PqTransferChain): IntentToken[] {
  const coin = TOKENS[chain] && chainById(chain)?.gasToken
  return tokens.filter(({ chainId, contract, symbol, decimals }) => {
    if (chainId !== chain) return false
    if (contract !== null) return TOKENS[chain]?.[contract.toLowerCase()] === decimals
    return decimals === COIN_DECIMALS[chain] && (!coin || symbol === coin.symbol)
  })
}

export const isPqTransferChain = (chain: unknown): chain is PqTransferChain =>
  (PQ_TRANSFER_CHAINS as readonly unknown[]).includes(chain)

/** How long an order waits for its deposit. A Bitcoin vault first has to search for a solution. */
export const pqTransferQuoteHours = (from: PqTransferChain): number => (from === 'bitcoin' ? 12 : 1)
