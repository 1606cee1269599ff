import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useReviewT } from './texts.ts'

export function TradeOpening({ account, why }: { account: WalletAccount; why?: string | undefined }) {
  const t = useReviewT()
  const nameOf = useFullAccountName()
  const hasOthers = useWalletStore(({ accounts }) => accounts.length > 1)
  return (
    <>
      {why && (
        <Notice tone="wait" icon="bell">
          {why}
        </Notice>
      )}
      {hasOthers && <p className="z-note">{t('payer', { name: nameOf(account) })}</p>}
    </>
  )
}
