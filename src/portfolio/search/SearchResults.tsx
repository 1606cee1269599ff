import { Fragment, type ReactNode } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { Notice } from '#app/ui/Notice.tsx'
import type { RowProps } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { priceText } from '#portfolio/market/priceText.ts'

import type { TokenSearchResult } from './core/tokenSearchResult.ts'
import { FoundMark } from './FoundMark.tsx'
import { useSearchT } from './texts.ts'
import type { RunningSearch } from './useTokenSearch.ts'

interface SearchResultsProps extends RunningSearch {
  most: number
  /** Draws one result around the `Row` that describes it. */
  children: (result: TokenSearchResult, row: RowProps) => ReactNode
}

export function SearchResults({ results, most, children }: SearchResultsProps) {
  const t = useSearchT()
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  const rowOf = (result: TokenSearchResult): RowProps => ({
    mark: <FoundMark token={{ ...result, imageUrl: result.logoUrl }} size={32} />,
    name: (
      <>
        {result.symbol} <span className="z-name__more">· {result.name}</span>
      </>
    ),
    note: [
      result.chainName,
      result.balanceUi && t('search.youHold', { amount: formatAmount(result.balanceUi) }),
      result.stock && t('search.stock'),
      result.pumpFun && 'pump.fun',
      result.nadFun && 'nad.fun',
      (result.priceUsd || result.uncheckedPrice) && priceText(result),
    ]
      .filter(Boolean)
      .join(' · '),
    wholeNote: true,
  })
  const status = !results ? t('search.searching') : results.length === 0 && !privacyMode && t('search.none')
  return (
    <>
      {status && (
        <p className="z-note" role="status">
          {status}
        </p>
      )}
      {results && results.length > 0 && (
        <Rows>
          {results.slice(0, most).map((result) => (
            <Fragment key={`${result.chainId}:${result.address}`}>{children(result, rowOf(result))}</Fragment>
          ))}
        </Rows>
      )}
      {results && privacyMode && <Notice icon="eyeOff">{t('search.private')}</Notice>}
    </>
  )
}
