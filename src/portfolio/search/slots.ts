import type { ComponentType } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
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
