import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { RuleHit } from '#orders/rules/core/evaluate.ts'
import type { OpenRun, OrderRule } from '#orders/rules/core/orderRule.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

export interface AskedTrade {
  readonly rule: OrderRule
  readonly action: AgentAction
  /** The vault tries again by itself, unless the person opens the trade. */
  readonly canWait?: boolean
}

/** The open wallet, as the engine sees it. */
export interface OrdersHost {
  readonly account: WalletAccount
  /** Nothing while it loads. */
  readonly portfolio: () => Portfolio | undefined
  /** With `trade`, the filled-in panel is opened or offered. */
  readonly notify: (title: string, body: string, tone: 'positive' | 'alert', trade?: AskedTrade) => void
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
