import { PartyNotes } from '#app/ui/flow/PartyNotes.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { usePayee } from '#send/rules/usePayee.ts'

/** In a review: what is known about a recipient. */
export function RecipientCheck({ account, to }: { account: WalletAccount; to: string }) {
  return <PartyNotes notes={usePayee(account).notesOn({ network: 'monad', to })} />
}
