import { Tag } from '#app/ui/Tag.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useAccountsT } from './texts.ts'

export function AccountBadge({ kind, isPasskey }: { kind: WalletAccount['kind']; isPasskey: boolean }) {
  const t = useAccountsT()
  if (isPasskey) return <Tag>{t('accounts.badge.ruvel')}</Tag>
  return (
    <span className="z-note">{t(kind === 'hd' ? 'accounts.badge.seed' : 'accounts.badge.imported')}</span>
  )
}
