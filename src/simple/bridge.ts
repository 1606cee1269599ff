import type { ReactNode } from 'react'

import type { AgentAction } from '#core/agent/agentAction.ts'
import type { PanelId, ViewId } from '#app/ui/viewId.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

/**
 * Everything the simple shell reads of the wallet and asks of the main view. A feature adds what its screens need here
 * and in the main view, together.
 */
export interface SimpleBridge {
  account: WalletAccount
  accounts: readonly WalletAccount[]
  /** The account in use, and the way to every other one. */
  accountSwitcher: ReactNode
  /** Absent while loading. */
  portfolio: Portfolio | undefined
  refresh: () => Promise<unknown>
  /** A refresh has just run; the next one waits. */
  cooling: boolean
  homeBase: string
  homeChainId: string
  /** Whether a panel stands behind this id; a control that leads to none is not shown. */
  has: (view: PanelId) => boolean
  open: (view: ViewId) => void
  openWithRow: (view: ViewId, row: PortfolioRow) => void
  openSendRow: (row: PortfolioRow, to: string, amount: string) => void
  /** Opens the panel that carries the action out, filled in. The person decides there. */
  propose: (action: AgentAction) => void
  canPropose: (action: AgentAction) => boolean
  /** The page about one holding, when there is one. */
  openDetail: ((row: PortfolioRow) => void) | undefined
  /** Everything that happened on the account. */
  openActivity: () => void
  lock: () => void
  exportVaultBlob: () => Promise<unknown>
  switchToPower: () => void
}
