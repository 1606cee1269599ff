import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { RuleHit } from '#orders/rules/core/evaluate.ts'
import type { OrderRule } from '#orders/rules/core/orderRule.ts'
import type { OpenRun } from '#orders/rules/core/ruleState.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

export interface Hit {
  readonly rule: OrderRule
  /** The trade that the person can make. */
  readonly action?: AgentAction | undefined
  /** The vault tries again by itself, unless the person opens the trade. */
  readonly canWait?: boolean
}

export interface OrdersHost {
  readonly account: WalletAccount
  /** Nothing while it loads. */
  readonly portfolio: () => Portfolio | undefined
  /** `hit`: what waits for the person. With an action, the filled-in panel is opened or offered. */
  readonly notify: (title: string, body: string, tone: 'positive' | 'alert', hit?: Hit) => void
  /** Another account is open. What hits is only noted: nobody trades, and the balances aren't known. */
  readonly isElsewhere?: boolean
  /** False after a lock or a change of account: a pass that is under way starts no further trade. */
  readonly isOpen: () => boolean
}

export type RuleRunOutcome =
  | { readonly ran: true; readonly hash: string; readonly summary: string }
  | {
      readonly ran: false
      readonly retry: boolean
      readonly alert: string
      /** The market gives too little, and the rule stays armed. A limit just waits; for any other the person is asked. */
      readonly isBadPrice?: boolean
      readonly unconfirmedHash?: string
    }

export interface RuleRun {
  readonly hit: RuleHit
  /** Sized by the main account: without an amount for a share of what that doesn't hold. */
  readonly action: AgentAction
  readonly host: OrdersHost
  /** Must resolve before anything is broadcast. It rejects when the rule was cancelled meanwhile. */
  readonly beforeBroadcast: (signed: Pick<OpenRun, 'hash' | 'receiptId' | 'swap'>) => Promise<void>
}

export type RuleExecutor = (run: RuleRun) => Promise<RuleRunOutcome>
