// A conditional order as it is stored. Prices are US dollars per whole token, times milliseconds since the epoch.

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { isRecord } from '#lib/isRecord.ts'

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
export type BracketLeg = 'stop' | 'take_profit'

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
export type RuleStatus = 'armed' | 'alerting' | 'fired' | 'cancelled'
export type RuleSource = 'user' | 'agent'

/** What the history says about a swap on Monad. */
export interface SwapFacts {
  readonly from: { readonly symbol: string }
  readonly to: {
    readonly address: string
    readonly decimals: number
    readonly symbol: string
    readonly curated: boolean
  }
  readonly amount: number
  readonly out: number
}

/** A run whose transaction is signed and may be on chain. Stored before the broadcast, removed when its end is known. */
export interface OpenRun {
  readonly hash: string
  readonly price: number
  readonly leg?: BracketLeg | undefined
  readonly reason: string
  readonly at: number
  readonly receiptId?: string | null
  readonly swap?: SwapFacts | undefined
  /** The person was told to check it. */
  readonly reported?: true
}

/** The account whose coins a rule trades. */
export type Holder = 'wallet' | 'vault'

/** A hit whose trade the person makes. */
export interface Ask {
  readonly at: number
  readonly price: number
  readonly leg?: BracketLeg | undefined
  /** When its trade was opened. One that is made after that settles the rule. */
  readonly openedAt?: number | undefined
}

interface RuleState {
  readonly id: string
  /** See `ownerOf`; in lower case. */
  readonly owner: string
  readonly subject: OrderSubject
  /** Rules from before there was a choice have none: see `holderOf`. */
  readonly holder?: Holder | undefined
  readonly status: RuleStatus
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
  /** It has run, and fires again only after the price has moved back past its trigger. */
  readonly awaitingReset?: boolean
  readonly nextRetryAt?: number | undefined
  readonly lastError?: string | undefined
  readonly lastFiredAt?: number
  readonly lastFirePrice?: number
  readonly lastTxHash?: string
  readonly firedLeg?: BracketLeg
  readonly openRun?: OpenRun | undefined
  /** An armed rule can have one, too: a recurring buy goes on with its next slot. */
  readonly ask?: Ask | undefined
}

export type OrderRule = RuleState & RuleTerms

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
  { maxFires = 1, slippageBps = DEFAULT_SLIPPAGE_BPS, note, receiptId, holder, ...terms }: RuleFields,
): OrderRule {
  return {
    ...terms,
    id,
    owner: owner.toLowerCase(),
    subject,
    status: 'armed',
    source,
    createdAt: now,
    updatedAt: now,
    maxFires,
    fires: 0,
    retries: 0,
    slippageBps,
    ...(holder && { holder }),
    ...(note && { note }),
    ...(receiptId && { receiptId }),
  }
}

export function isStoredRule(value: unknown): value is OrderRule {
  if (!isRecord(value) || !isRecord(value['subject'])) return false
  const { venue, chainId, token } = value['subject']
  return venue === 'spot' && typeof chainId === 'string' && typeof token === 'string'
}

export const isFinished = ({ status }: OrderRule): boolean => status === 'fired' || status === 'cancelled'

export const priceKey = ({ chainId, token }: Pick<OrderSubject, 'chainId' | 'token'>): string =>
  `${chainId}:${token.toLowerCase()}`

export const payOf = ({ subject }: OrderRule): string => subject.pay ?? 'MON'

/** From 99.9 % on, a share is the whole holding. */
export const isWhole = (fraction: number): boolean => fraction >= 0.999

export const isBuy = (rule: OrderRule): boolean =>
  rule.kind === 'dca' || ('side' in rule && rule.side === 'buy')

/**
 * An old sale was armed for the holding that the form showed, which is the main account's. An old buy names no holding,
 * and has always been the vault's under autopilot.
 */
export function holderOf(rule: OrderRule): Holder {
  if (rule.subject.chainId !== 'monad') return 'wallet'
  return rule.holder ?? (isBuy(rule) ? 'vault' : 'wallet')
}

/** The vault's coins can only be sold by the vault, so nobody but it makes such a trade. */
export const isVaultSale = (rule: OrderRule): boolean => holderOf(rule) === 'vault' && !isBuy(rule)

/** It was armed so that the vault trades without a tap. */
export const isForVault = (rule: OrderRule): boolean => rule.holder === 'vault' && !isFinished(rule)

export const needsPerson = ({ status, ask }: OrderRule): boolean =>
  status === 'alerting' || (status === 'armed' && ask !== undefined)

export const unattendedEligible = (rule: OrderRule, autopilot: boolean): boolean =>
  autopilot && holderOf(rule) === 'vault'
