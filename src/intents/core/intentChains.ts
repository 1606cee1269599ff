import { networks } from '#config/deployment/networks.ts'
import { COINS, type IntentsCoinId } from '#core/chains/coinNetworks.ts'

/** Decides which of an account's addresses and which way of paying apply. */
export type IntentKind = 'evm' | 'solana' | IntentsCoinId

export interface IntentChain {
  readonly chainId: string
  readonly name: string
  readonly kind: IntentKind
}

/** By the 1Click API's blockchain key. */
export const INTENT_CHAINS: ReadonlyMap<string, IntentChain> = new Map([
  ...Object.entries(networks).flatMap(([chainId, { names, name }]): [string, IntentChain][] =>
    names?.intents ? [[names.intents, { chainId, name, kind: chainId === 'solana' ? 'solana' : 'evm' }]] : [],
  ),
  ...COINS.flatMap(({ id, name, intents }): [string, IntentChain][] =>
    intents ? [[intents, { chainId: id, name, kind: id as IntentsCoinId }]] : [],
  ),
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
