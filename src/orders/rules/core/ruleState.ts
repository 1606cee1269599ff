// `transitions.ts` leads from one state to the next.

import type { OrderRule } from './orderRule.ts'

export type BracketLeg = 'stop' | 'take_profit'

export interface SwapFacts {
  readonly from: { readonly address: string; readonly symbol: string }
  readonly to: {
    readonly address: string
    readonly decimals: number
    readonly symbol: string
    readonly curated: boolean
  }
  readonly amount: number
  readonly out: number
  /** What was sold, at the price of that moment. */
  readonly usd?: number
}

/** Signed, and maybe on chain. Stored before the broadcast. */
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

/** A hit whose trade the person makes. */
export interface Ask {
  readonly at: number
  readonly price: number
  readonly leg?: BracketLeg | undefined
  /** When its trade was opened. What is traded after that settles the rule. */
  readonly openedAt?: number | undefined
  /** What that trade was about, in the coin that it gives away. */
  readonly amount?: number | undefined
  /** Those that were smaller. */
  readonly parts?: readonly { readonly hash: string; readonly amount: number }[]
}

export type RuleState =
  /** Its price is watched. After a run it first has to move back past the trigger. */
  | { readonly is: 'armed'; readonly awaitsReset?: boolean }
  /** It tries again by itself from `at` on. With `ask`, the person may trade before that. */
  | { readonly is: 'retrying'; readonly at: number; readonly ask?: Ask | undefined }
  /** The person trades. A recurring buy meanwhile goes on with its next slot. */
  | { readonly is: 'asking'; readonly ask: Ask }
  /** Its trade may be on chain. `orElse` comes if it never gets there. */
  | { readonly is: 'trading'; readonly run: OpenRun; readonly orElse: 'armed' | 'asking' | 'cancelled' }
  | { readonly is: 'fired' }
  | { readonly is: 'cancelled' }

type Rule = Pick<OrderRule, 'state' | 'kind'>

export const isFinished = ({ state }: Pick<OrderRule, 'state'>): boolean =>
  state.is === 'fired' || state.is === 'cancelled'

/** A pass looks at its price, now or later. */
export const isWatched = ({ state, kind }: Rule): boolean =>
  state.is === 'armed' || state.is === 'retrying' || (state.is === 'asking' && kind === 'dca')

export const askOf = ({ state }: Pick<OrderRule, 'state'>): Ask | undefined =>
  'ask' in state ? state.ask : undefined

export const needsPerson = (rule: Rule): boolean => askOf(rule) !== undefined || isUnclear(rule)

/** It has hit, and goes on by itself, at the latest when its account is open. */
export const isHeldBack = ({ state }: Pick<OrderRule, 'state'>): boolean =>
  state.is === 'retrying' && state.ask !== undefined

/** Its trade may have gone through, and the person was told to look. */
export const isUnclear = ({ state }: Rule): boolean => state.is === 'trading' && state.orElse === 'asking'

type RuleStatus = 'armed' | 'alerting' | 'fired' | 'cancelled'

export function statusOf({ state }: Pick<OrderRule, 'state'>): RuleStatus {
  const is = state.is === 'trading' ? state.orElse : state.is
  if (is === 'asking') return 'alerting'
  return is === 'retrying' ? 'armed' : is
}

/** To the person. One that was canceled while its trade was on its way isn't finished yet. */
export const isOver = (rule: Pick<OrderRule, 'state'>): boolean =>
  ['fired', 'cancelled'].includes(statusOf(rule))
