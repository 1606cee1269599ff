/** Decides which of an account's addresses and which way of paying apply. */
export type IntentKind =
  | 'evm'
  | 'solana'
  | 'near'
  | 'bitcoin'
  | 'zcash'
  | 'litecoin'
  | 'dogecoin'
  | 'bitcoincash'
  | 'xrp'
  | 'stellar'
  | 'tron'
  | 'ton'
  | 'sui'
  | 'aptos'
  | 'quantus'
  | 'starknet'

export interface IntentChain {
  readonly chainId: string
  readonly name: string
  readonly kind: IntentKind
}

const evm = (chainId: string, name: string): IntentChain => ({ chainId, name, kind: 'evm' })
const own = (kind: IntentKind, name: string): IntentChain => ({ chainId: kind, name, kind })

/** By the 1Click API's blockchain key. */
export const INTENT_CHAINS: ReadonlyMap<string, IntentChain> = new Map([
  ['near', own('near', 'NEAR')],
  ['monad', evm('monad', 'Monad')],
  ['eth', evm('ethereum', 'Ethereum')],
  ['base', evm('base', 'Base')],
  ['arb', evm('arbitrum', 'Arbitrum')],
  ['op', evm('optimism', 'Optimism')],
  ['bsc', evm('bnb', 'BNB Chain')],
  ['pol', evm('polygon', 'Polygon')],
  ['avax', evm('avalanche', 'Avalanche')],
  ['bera', evm('berachain', 'Berachain')],
  ['gnosis', evm('gnosis', 'Gnosis')],
  ['scroll', evm('scroll', 'Scroll')],
  ['hood', evm('robinhood', 'Robinhood Chain')],
  ['sol', own('solana', 'Solana')],
  ['btc', own('bitcoin', 'Bitcoin')],
  ['zec', own('zcash', 'Zcash')],
  ['ltc', own('litecoin', 'Litecoin')],
  ['doge', own('dogecoin', 'Dogecoin')],
  ['bch', own('bitcoincash', 'Bitcoin Cash')],
  ['xrp', own('xrp', 'XRP Ledger')],
  ['stellar', own('stellar', 'Stellar')],
  ['tron', own('tron', 'Tron')],
  ['ton', own('ton', 'TON')],
  ['sui', own('sui', 'Sui')],
  ['aptos', own('aptos', 'Aptos')],
  ['qtc', own('quantus', 'Quantus')],
  ['starknet', own('starknet', 'Starknet')],
])

const SLOW_CHAIN_HOURS: Partial<Record<IntentKind, number>> = {
  bitcoin: 3,
  zcash: 2,
  litecoin: 2,
  dogecoin: 2,
  bitcoincash: 2,
}

/** How long an order waits for its deposit from a chain of this kind. */
export const intentDeadlineHours = (kind: IntentKind): number => SLOW_CHAIN_HOURS[kind] ?? 1
