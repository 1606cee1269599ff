import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useRecipientWarnings } from './useRecipientWarnings.ts'

interface Recipient {
  account: WalletAccount
  to: string
}

interface Warning {
  level: string
  code: string
  message: string
}

/** In a review: what is known about a recipient. */
export function RecipientCheck({ account, to }: Recipient) {
  return <WarningBoxes warnings={useRecipientWarnings(account, to)} />
}

export function WarningBoxes({ warnings }: { warnings: readonly Warning[] }) {
  return warnings.map(({ level, code, message }) => (
    <WarningBox key={code} tone={level === 'warn' ? 'bad' : code === 'new-recipient' ? 'wait' : 'info'}>
      {message}
    </WarningBox>
  ))
}

/** Under the field of a form: the same, one line each. */
export function RecipientHints({ account, to }: Recipient) {
  return useRecipientWarnings(account, to).map((warning) => <Hint key={warning.code} {...warning} />)
}

function Hint({ level, code, message }: Warning) {
  if (level === 'warn') return <Notice tone="bad">{message}</Notice>
  return <Notice icon={code === 'known-contact' ? 'check' : 'eye'}>{message}</Notice>
}
