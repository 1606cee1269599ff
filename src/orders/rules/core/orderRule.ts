// A conditional order as it is stored. Prices are US dollars per whole token, times milliseconds since the epoch.

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { askOf, type BracketLeg, isFinished, type RuleState } from './ruleState.ts'

export interface OrderSubject {
  readonly venue: 'spot'
  readonly chainId: string
  /** The token's address, or "native". */
  readonly token: string
  readonly symbol: string
  readonly decimals: number
  /** The symbol that a buy pays with. */
  readonly pay?: string | undefined
}

export type Side = 'buy' | 'sell'

export type RuleTerms =
  | { readonly kind: BracketLeg; readonly trigger: number; readonly fraction: number }
  | {
      readonly kind: 'oco'
      readonly takeProfit: number
      readonly stopLoss: number
      readonly fraction: number
    }
  | { readonly kind: 'limit'; readonly side: Side; readonly trigger: number; readonly amount: number }
  | {
      readonly kind: 'trailing'
      readonly side: Side
      readonly trailPct: number
      /** The best price since arming: the high for a sell, the low for a buy. */
      readonly mark: number
      readonly fraction: number
      readonly amount?: number
    }
  | { readonly kind: 'dca'; readonly amount: number; readonly intervalMs: number; readonly nextRunAt: number }

export type RuleKind = RuleTerms['kind']
export type RuleSource = 'user' | 'agent'

/** The account whose coins a rule trades. */
export type Holder = 'wallet' | 'vault'

interface RuleRecord {
  readonly id: string
  /** See `ownerOf`; in lower case. */
  readonly owner: string
  readonly subject: OrderSubject
  /** See `holderOf`. */
  readonly holder: Holder
  readonly state: RuleState
  readonly source: RuleSource
  readonly createdAt: number
  readonly updatedAt: number
  readonly maxFires: number
  readonly fires: number
  /** Failed runs since the last success or re-arm. */
  readonly retries: number
  readonly slippageBps: number
  readonly note?: string
  readonly receiptId?: string
  readonly lastError?: string | undefined
  readonly lastFiredAt?: number
  readonly lastFirePrice?: number
  readonly lastTxHash?: string
  readonly firedLeg?: BracketLeg
}

export type OrderRule = RuleRecord & RuleTerms

export type RuleFields = RuleTerms & {
  readonly holder?: Holder | undefined
  readonly maxFires?: number
  readonly slippageBps?: number
  readonly note?: string | undefined
  readonly receiptId?: string | undefined
}

/** The account that a rule belongs to, by its address. One that was imported for Solana has no EVM address. */
export const ownerOf = ({ evmAddress, solanaAddress }: Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>) =>
  evmAddress || solanaAddress

export const DEFAULT_SLIPPAGE_BPS = 100

export function newRule(
  id: string,
  owner: string,
  subject: OrderSubject,
  source: RuleSource,
  now: number,
  {
    maxFires = 1,
    slippageBps = DEFAULT_SLIPPAGE_BPS,
    note,
    receiptId,
    holder = 'wallet',
    ...terms
  }: RuleFields,
): OrderRule {
  return {
    ...terms,
    id,
    owner: owner.toLowerCase(),
    subject,
    holder,
    state: { is: 'armed' },
    source,
    createdAt: now,
    updatedAt: now,
    maxFires,
    fires: 0,
    retries: 0,
    slippageBps,
    ...(note && { note }),
    ...(receiptId && { receiptId }),
  }
}

export const priceKey = ({ chainId, token }: Pick<OrderSubject, 'chainId' | 'token'>): string =>
  `${chainId}:${token.toLowerCase()}`

export const payOf = ({ subject }: OrderRule): string => subject.pay ?? 'MON'

/** From 99.9 % on, a share is the whole holding. */
export const isWhole = (fraction: number): boolean => fraction >= 0.999

export const isBuy = (rule: OrderRule): boolean =>
  rule.kind === 'dca' || ('side' in rule && rule.side === 'buy')

/** The vault is an account on Monad. */
export const holderOf = ({ subject, holder }: OrderRule): Holder =>
  subject.chainId === 'monad' ? holder : 'wallet'

/** The vault's coins can only be sold by the vault, so nobody but it makes such a trade. */
export const isVaultSale = (rule: OrderRule): boolean => holderOf(rule) === 'vault' && !isBuy(rule)

/** It was armed so that the vault trades without a tap. */
export const isForVault = (rule: OrderRule): boolean => rule.holder === 'vault' && !isFinished(rule)

/** A recurring buy that the person makes is due: as it should be, and nothing to hurry for. */
export const isDue = (rule: OrderRule): boolean =>
  rule.kind === 'dca' && holderOf(rule) === 'wallet' && askOf(rule) !== undefined

export const unattendedEligible = (rule: OrderRule, autopilot: boolean): boolean =>
  autopilot && holderOf(rule) === 'vault'
