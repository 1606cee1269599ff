import { useMemo } from 'react'

import { isJustMade } from '#app/session/phraseOrigin.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { homeFacts, type HomeFacts } from './core/homeFacts.ts'
import { useExternalView } from './external/useExternalBalances.ts'
import { usePortfolio } from './usePortfolio.ts'

/** What any screen may say of all that an account has: that there is nothing, above all. */
export function useHomeFacts(account: WalletAccount | undefined): HomeFacts {
  const { data: portfolio } = usePortfolio(account)
  const external = useExternalView(account)
  return useMemo(
    () => homeFacts(portfolio, external, isJustMade(account?.walletId)),
    [portfolio, external, account],
  )
}
