import { useQuery, useQueryClient } from '@tanstack/react-query'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { JustHootCard } from '#near/buy/screen/JustHootCard.tsx'
import { justHootMarketQuery } from '#near/justHootMarketQuery.ts'
import { fmtPips } from '#near/swap/core/pips.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { rememberNearToken } from '#portfolio/near/rememberedNearTokens.ts'

import { useDetailT } from './texts.ts'

interface NearTokenNotesProps {
  row: ExternalHolding
  tokenId: string
  account: WalletAccount
  onAdded: () => void
}

export function NearTokenNotes({ row, tokenId, account, onAdded }: NearTokenNotesProps) {
  const t = useDetailT()
  const queries = useQueryClient()
  const { data: market, error } = useQuery(justHootMarketQuery(tokenId))
  const add = () => {
    rememberNearToken(account.nearAddress, tokenId)
    void queries.invalidateQueries({ queryKey: ['external-balances'] })
    onAdded()
  }
  return (
    <>
      {row.nearUnverified && (
        <WarningBox title={t('detail.unverifiedTitle')}>
          <p>
            {renderRichText(t('detail.unverifiedBody'), {
              contract: () => <span className="z-mono">{tokenId}</span>,
            })}
          </p>
          <Button intent="ghost" onClick={add}>
            {t('detail.addIt')}
          </Button>
        </WarningBox>
      )}
      {isJustHootToken(tokenId) && <JustHootCard market={market} error={error} />}
      {market?.taxOnEveryTransfer && market.taxPips > 0 && canSendHolding(row) && (
        <Notice tone="wait" icon="warn">
          {t('detail.tax', { symbol: row.symbol, tax: fmtPips(market.taxPips) })}
        </Notice>
      )}
    </>
  )
}
