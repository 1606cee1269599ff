import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { OrderSubject } from '#orders/rules/core/orderRule.ts'
import type { SwapFacts } from '#orders/rules/core/ruleState.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

/** "price": the market gives less than the trade must bring. "short": the coins that it needs aren't there. */
export type RefusalCode = 'price' | 'short'

export type AutopilotOutcome =
  | { readonly ran: true; readonly hash: string; readonly summary: string }
  | {
      readonly ran: false
      /** A policy or a limit said no; otherwise the trade couldn't be built. */
      readonly refusal: boolean
      readonly reason: string
      readonly code?: RefusalCode | undefined
      /** Something went on chain before the run stopped. */
      readonly sent?: boolean
      /** An earlier trade has to end or be seen first. Nothing was sent now, and nobody should trade by hand meanwhile. */
      readonly waits?: boolean
      readonly unconfirmedHash?: string
    }

export interface UnattendedRun {
  action: AgentAction
  receiptId: string | null
  account: WalletAccount
  portfolio: Portfolio | undefined
  holdings: readonly ExternalHolding[]
  onStep: (step: string) => void
  /** The rule that fired. Its `share` of the seller's holding takes the place of the action's amount. */
  rule?: {
    id: string
    slippageBps: number
    share?: number | undefined
    /** The worst price in dollars that it accepts for one of its coin. */
    limitUsd?: number | undefined
    /** A stop's price. It sells nothing where the market pays clearly more. */
    stopUsd?: number | undefined
    /** Its coin, which nobody may hold any more. */
    subject?: OrderSubject
  }
  /** Stores the signed transaction's hash. The broadcast waits for it, and nothing is sent if it rejects. */
  beforeBroadcast?: (hash: string, swap?: SwapFacts) => Promise<void>
}

/** A way to carry out a proposal of the chat without a review. */
export interface UnattendedMode {
  who: 'autopilot' | 'autotrade'
  applies: (action: AgentAction, settings: AgentSettings, account: WalletAccount) => boolean
  load: () => Promise<(run: UnattendedRun) => Promise<AutopilotOutcome>>
}

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** The first that applies runs. The chat's cards ask the same list, so a card says what its press does. */
    unattendedModes: readonly UnattendedMode[]
  }
}
