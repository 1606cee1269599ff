import type { ComponentType } from 'react'

import type { OpeningReason } from '#app/session/proposalRequest.ts'
import type { LazyScreen } from '#app/ui/lazyScreen.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'

import type { OwnPrices } from './review/IntentWarning.tsx'

interface TradeArgs extends Partial<OpeningReason> {
  /** The holding that the trade is about. */
  initial?: PortfolioRow | undefined
  initialAmount?: string | undefined
}

export interface IntentsSwapProps {
  account: WalletAccount
  from: PortfolioToken
  to: PortfolioToken
  /** Decimal text. */
  amount: string
  slippageBps: number
  rows: readonly PortfolioRow[]
  prices: OwnPrices
  onBack: () => void
  onClose: () => void
}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    swap: TradeArgs & {
      /** The symbol of the coin to get. */
      initialTo?: string | undefined
      /** The coin itself; it goes before `initialTo`. */
      initialToToken?: PortfolioToken | undefined
    }
    sell: TradeArgs
    /** The tab that the terminal opens on, such as "stocks". */
    discover: { initialView?: string | undefined }
    buyca: TradeArgs & {
      /** Without it, the contract of `initial`. */
      initialAddress?: string | undefined
      initialChainId?: string | undefined
      /** The symbol of the coin to pay with. */
      initialPay?: string | undefined
    }
  }
}

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** For a pair that only NEAR Intents serves: quote, review, order. */
    IntentsSwap: LazyScreen<IntentsSwapProps>
    /** Buys a token on NEAR, which no route provider serves. */
    NearTokenBuyPanel: ComponentType<{
      account: WalletAccount
      tokenId: string
      initialPay?: string | undefined
      initialAmount?: string | undefined
      onClose: () => void
    }>
  }
}
