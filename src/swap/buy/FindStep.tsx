import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { classifyAddress } from '#core/chains/addressClass.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import { looksLikeStarknetAddress } from '#core/chains/starknet/starknetAddressText.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'
import { CoinRows, useCoinHits } from '#portfolio/search/CoinRows.tsx'
import { SearchResults } from '#portfolio/search/SearchResults.tsx'
import { useTokenSearch } from '#portfolio/search/useTokenSearch.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { StarknetAddressCard } from './StarknetAddressCard.tsx'
import { useBuyT } from './texts.ts'
import { coinOf } from './useBuySteps.ts'

interface FindStepProps {
  accountId: string
  held: readonly PortfolioRow[]
  text: string
  /** The network that came with this address. */
  initialChainId: string | undefined
  problem: string | undefined
  onText: (text: string) => void
  onToken: (token: TokenHit) => void
  onAddress: (skipScan: boolean) => void
}

/** One field for a name or an address. */
export function FindStep({
  accountId,
  held,
  text,
  initialChainId,
  problem,
  onText,
  onToken,
  onAddress,
}: FindStepProps) {
  const t = useBuyT()
  const homeCoin = coinOf(useSettingsStore((settings) => settings.settlementChain))
  const family = classifyAddress(text.trim())
  const isAddress = family !== 'unknown'
  const isStarknet = looksLikeStarknetAddress(text.trim())
  const coins = useCoinHits(text)
  const search = useTokenSearch(isAddress || isStarknet ? '' : text, accountId, held)
  return (
    <>
      <p className="z-text">{t('buy.intro', { pct: FEE_BPS / 100 })}</p>
      <div className="z-group">
        <SearchField
          label={t('buy.input.placeholder')}
          value={text}
          onChange={onText}
          onEnter={() => isAddress && onAddress(false)}
        />
        {isStarknet && (
          <StarknetAddressCard address={text.trim()} opensAtOnce={initialChainId === 'starknet'} />
        )}
        {problem && <Notice tone="bad">{problem}</Notice>}
        {family === 'evm' && !problem && <p className="z-note">{t('buy.evmNote')}</p>}
        {coins.length > 0 && (
          <Rows>
            <CoinRows hits={coins} />
          </Rows>
        )}
        {search && (
          <SearchResults {...search} most={8}>
            {(token, row) => <Row {...row} go onClick={() => onToken(token)} />}
          </SearchResults>
        )}
        {text.trim() === '' && (
          <Rows>
            <Row
              mark={<TokenMark {...homeCoin} />}
              name={t('buy.cashOut.title', homeCoin)}
              note={t('buy.cashOut.sub', { symbol: homeCoin.symbol, chain: homeCoin.chainName })}
              go
              onClick={() => onToken(homeCoin)}
            />
          </Rows>
        )}
      </div>
      {isAddress && (
        <Footer>
          <BigButton onClick={() => onAddress(false)}>{t('buy.scanBtn')}</BigButton>
          <BigButton variant="plain" onClick={() => onAddress(true)}>
            {t('buy.skipScan')}
          </BigButton>
        </Footer>
      )}
    </>
  )
}
