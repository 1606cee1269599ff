import type { AgentAction } from '#agent/core/agentAction.ts'
import type { PanelId, ViewId } from '#app/ui/viewId.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

export interface PayRequest {
  mode: 'request' | 'link' | 'anyone'
  chain?: string
  to?: string
  token?: string
  /** A decimal text. */
  amount?: string
  memo?: string
}

/** Everything the simple shell reads of the wallet and asks of the main view. */
export interface SimpleBridge {
  account: WalletAccount
  accounts: readonly WalletAccount[]
  /** Absent while loading. */
  portfolio: Portfolio | undefined
  holdings: readonly ExternalHolding[] | undefined
  refresh: () => Promise<void>
  /** A refresh has just run; the next one waits. */
  cooling: boolean
  homeBase: string
  homeChainId: string
  /** Whether a panel stands behind this id; a control that leads to none is not shown. */
  has: (view: PanelId) => boolean
  open: (view: ViewId) => void
  openWithRow: (view: ViewId, row: PortfolioRow) => void
  openSendRow: (row: PortfolioRow, to: string, amount: string) => void
  buyZelvar: () => void
  buyToken: (address: string, chainId?: string) => void
  /** Opens the panel that carries the action out, filled in. */
  propose: (action: AgentAction) => void
  openPay: (request: PayRequest) => void
  openPrivate: (to: string, amount: string) => void
  openStocks: () => void
  openDetail: (row: PortfolioRow) => void
  lock: () => void
  exportVaultBlob: () => Promise<unknown>
  switchToPower: () => void
}
