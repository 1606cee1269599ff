import type { ComponentType, ReactNode } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Outcome } from '#lib/outcome.ts'

import type { Mailer } from './Mailer.ts'

export type MailView =
  | { readonly is: 'thread'; readonly sessionId: string; readonly contactKey: string }
  | { readonly is: 'compose' }
  | { readonly is: 'identity' }

interface PayableName {
  /** What the mail key pays for it at most, in wei. */
  readonly cost: (mailer: Mailer) => Promise<bigint>
  readonly turnOn: (mailer: Mailer) => Promise<Outcome<unknown>>
}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    mail: { initial: MailView }
  }
}

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** Makes the name of an account one that can be paid. */
    PayableName: () => Promise<PayableName>
    /** Sends money to whom a conversation is with. */
    PayMailContact: ComponentType<{
      account: WalletAccount
      mailAddress: Hex
      name: string
      /** What can be done while nobody can pay them. */
      otherwise: ReactNode
      onClose: () => void
    }>
  }
}
