import type { ReactNode } from 'react'

import type { AgentAction } from '#core/agent/agentAction.ts'
import type { Panels } from '#app/navigation/usePanels.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalView } from '#portfolio/core/homeFacts.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'

/** A feature adds what its screens need here and in the main view, together. */
export interface SimpleBridge extends Pick<Panels, 'open' | 'has'> {
  account: WalletAccount
  accounts: readonly WalletAccount[]
  accountSwitcher: ReactNode
  /** Absent while loading. */
  portfolio: Portfolio | undefined
  /** The holdings of all other chains. */
  external: ExternalView
  refresh: () => Promise<unknown>
  /** A refresh has just run; the next one waits. */
  cooling: boolean
  homeBase: string
  homeChainId: string
  /** The cards that other rooms put at a place of home. */
  cards: (place: 'simpleNotices' | 'simpleHoldings', hidden: boolean) => ReactNode
  /** Opens the panel that carries the action out, filled in. The person decides there. */
  propose: (action: AgentAction) => void
  canPropose: (action: AgentAction) => boolean
  /** The same for the agent: within its limits, and with a receipt. */
  proposeFromAgent: (action: AgentAction, meta?: ReceiptMeta) => void
  /** The page about one holding, when there is one. */
  openDetail: ((row: PortfolioRow) => void) | undefined
  openActivity: () => void
  lock: () => void
  exportVaultBlob: () => Promise<unknown>
  switchToPower: () => void
}
