import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { priceText } from '#portfolio/market/priceText.ts'
import { TrustBadge } from '#portfolio/picker/TrustBadge.tsx'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'
import { FoundMark } from '#portfolio/search/FoundMark.tsx'

import { useBuyT } from './texts.ts'

/** What is being bought. */
export function TokenLine({ token }: { token: TokenHit }) {
  const t = useBuyT()
  const { symbol, chainId, chainName, address, priceUsd, uncheckedPrice } = token
  return (
    <Rows>
      <Row
        mark={<FoundMark token={token} />}
        name={
          <>
            {symbol} <span className="z-name__more">{t('buy.onChain', { chain: chainName })}</span>
          </>
        }
        note={address === 'native' ? undefined : <TrustBadge chainId={chainId} address={address} />}
        wholeNote
        value={priceUsd || uncheckedPrice ? `≈ ${priceText(token)}` : undefined}
      />
    </Rows>
  )
}
