import { useEffect, useMemo } from 'react'

import { isJustMade, trustPhrase } from '#app/session/phraseOrigin.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { homeFacts, type HomeFacts } from './core/homeFacts.ts'
import { useExternalView } from './external/useExternalBalances.ts'
import { usePortfolio } from './usePortfolio.ts'

/** What any screen may say of all that an account has: that there is nothing, above all. */
export function useHomeFacts(account: WalletAccount | undefined): HomeFacts {
  const { data: portfolio } = usePortfolio(account)
  const external = useExternalView(account)
  const facts = useMemo(
    () => homeFacts(portfolio, external, isJustMade(account?.walletId)),
    [portfolio, external, account],
  )
  useEffect(() => {
    if (account && facts.holds === 'yes') trustPhrase(account.walletId)
  }, [account, facts.holds])
  return facts
}
