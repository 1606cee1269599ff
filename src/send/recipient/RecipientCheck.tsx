import { Notice } from '#app/ui/Notice.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useRecipientWarnings } from './useRecipientWarnings.ts'

/** What is known about a recipient, one line each. */
export function RecipientCheck({ account, to }: { account: WalletAccount; to: string }) {
  return useRecipientWarnings(account, to).map((warning) => <Warning key={warning.code} {...warning} />)
}

/** One thing to know before paying. */
function Warning({ level, code, message }: { level: string; code: string; message: string }) {
  if (level === 'warn') return <Notice tone="bad">{message}</Notice>
  return <Notice icon={code === 'known-contact' ? 'check' : 'eye'}>{message}</Notice>
}
