import { useQuery } from '@tanstack/react-query'

import { Notice } from '#app/ui/Notice.tsx'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import type { BuyTarget } from '#near/buy/quoteIntentsBuy.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'
import { TokenScanCard } from '#portfolio/scan/TokenScanCard.tsx'

import { JustHootCard } from './JustHootCard.tsx'
import { useBuyT } from './texts.ts'
import type { BuyForm } from './useBuyForm.ts'

export function TokenFacts({
  target: { tokenId },
  market,
}: {
  target: BuyTarget
  market: BuyForm['market']
}) {
  const t = useBuyT()
  const { data: scan } = useQuery({
    queryKey: ['near-token-scan', tokenId],
    queryFn: () => scanToken(tokenId, Date.now(), undefined, 'near'),
    staleTime: 60_000,
    retry: false,
  })
  return (
    <>
      {isJustHootToken(tokenId) ? (
        <JustHootCard market={market.data} error={market.error} />
      ) : (
        <Notice icon="info">{t('buy.notJustHoot')}</Notice>
      )}
      {scan && <TokenScanCard scan={scan} token={{ ...scan, chainName: 'NEAR' }} />}
    </>
  )
}
