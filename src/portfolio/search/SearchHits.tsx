import { useQueryClient } from '@tanstack/react-query'

import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Button } from '#app/ui/Button.tsx'
import { Row } from '#app/ui/Row.tsx'
import { assetKey } from '#core/chains/nativeToken.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { rememberNearToken } from '#portfolio/near/rememberedNearTokens.ts'

import type { TokenSearchResult } from './core/tokenSearchResult.ts'
import { SearchResults } from './SearchResults.tsx'
import { useSearchT } from './texts.ts'
import type { RunningSearch } from './useTokenSearch.ts'

interface SearchHitsProps extends RunningSearch {
  account: WalletAccount
  /** The asset keys of what was added. */
  added: readonly string[]
  onAdded: (key: string) => void
  onLeave: () => void
}

export function SearchHits({ results, account, added, onAdded, onLeave }: SearchHitsProps) {
  const t = useSearchT()
  const common = useCommonT()
  const queries = useQueryClient()
  const { open } = usePanels()
  const add = (token: TokenSearchResult) => {
    if (token.chainId === 'near') {
      if (!rememberNearToken(account.nearAddress, token.address)) return
      void queries.invalidateQueries({ queryKey: ['external-balances'] })
    } else {
      addAcquiredToken(token)
      void queries.invalidateQueries({ queryKey: ['portfolio'] })
    }
    onAdded(assetKey(token.chainId, token.address))
  }
  const buy = ({ address, chainId }: TokenSearchResult) => {
    onLeave()
    open('buyca', { initialAddress: address, initialChainId: chainId })
  }
  return (
    <SearchResults results={results} most={12}>
      {(token, row) => {
        const isAdded = added.includes(assetKey(token.chainId, token.address))
        const lacksAddress = token.chainId === 'near' && !account.nearAddress
        return (
          <div className="z-row-and-key" role="group" aria-label={`${token.symbol} ${token.chainName}`}>
            <Row {...row} />
            <div className="token-search__keys">
              <Button intent="plain" disabled={isAdded || lacksAddress} onClick={() => add(token)}>
                {isAdded ? t('search.added') : common('act.add')}
              </Button>
              <Button intent="ghost" disabled={lacksAddress} onClick={() => buy(token)}>
                {common('act.buy')}
              </Button>
            </div>
          </div>
        )
      }}
    </SearchResults>
  )
}
