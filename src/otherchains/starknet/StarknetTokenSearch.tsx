import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { findStarknetTokens } from '#chains/starknet/starknetTokenLookup.ts'
import { isVerifiedStarknetToken, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { shortAddress } from '#lib/format/address.ts'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { VerificationBadge } from '#otherchains/parts/VerificationBadge.tsx'

import { StarknetMark } from './StarknetMark.tsx'
import { useStarknetPanelT } from './texts.ts'

export function StarknetTokenSearch({ onPick }: { onPick: (token: StarknetToken) => void }) {
  const t = useStarknetPanelT()
  const parts = useChainPartsT()
  const [text, setText] = useState('')
  const wanted = text.trim()
  const search = useQuote(wanted.length < 2 ? undefined : wanted, findStarknetTokens, { debounceMs: 300 })
  const found = search.quote ?? []
  return (
    <>
      <SearchField label={t('search')} value={text} onChange={setText} />
      {search.is !== 'idle' && found.length === 0 && (
        <p className="z-note" role="status">
          {search.is === 'failed'
            ? humanizeError(search.error)
            : parts(search.is === 'ready' ? 'noResults' : 'searching')}
        </p>
      )}
      {found.length > 0 && (
        <Rows>
          {found.map((token) => (
            <Row
              key={token.address}
              mark={<StarknetMark token={token} />}
              name={
                <>
                  {token.symbol}{' '}
                  <VerificationBadge
                    verification={isVerifiedStarknetToken(token) ? 'verified' : 'unverified'}
                  />
                </>
              }
              note={`${token.name} · ${shortAddress(token.address)}`}
              go
              onClick={() => onPick(token)}
            />
          ))}
        </Rows>
      )}
    </>
  )
}
