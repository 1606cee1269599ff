import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { RuleHit } from '#orders/rules/core/evaluate.ts'
import type { OpenRun } from '#orders/rules/core/orderRule.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

/** The open wallet, as the engine sees it. */
export interface OrdersHost {
  readonly account: WalletAccount
  /** Nothing while it loads. */
  readonly portfolio: () => Portfolio | undefined
  /** Opens the filled-in panel for the person. */
  readonly propose: (action: AgentAction) => void
  readonly notify: (title: string, body: string, tone: 'positive' | 'alert') => void
  /** False after a lock or a change of account: a pass that is under way starts no further trade. */
  readonly isOpen: () => boolean
}

export type RuleRunOutcome =
  | { readonly ran: true; readonly hash: string; readonly summary: string }
  | {
      readonly ran: false
      readonly retry: boolean
      readonly alert: string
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
