import type { ComponentType } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export type MailView =
  | { readonly is: 'thread'; readonly sessionId: string; readonly contactKey: string }
  | { readonly is: 'compose' }
  | { readonly is: 'identity' }

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    mail: { initial: MailView }
  }
}

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** Sends money to whom a conversation is with. */
    PayMailContact: ComponentType<{
      account: WalletAccount
      mailAddress: Hex
      name: string
      onClose: () => void
    }>
  }
}
