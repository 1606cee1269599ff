import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { CoinButton } from '#app/ui/CoinButton.tsx'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { Row } from '#app/ui/Row.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { searchAlgorandAssets } from '#chains/algorand/algorandAssets.ts'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { VerificationBadge } from '#otherchains/parts/VerificationBadge.tsx'

import { AlgoMark } from './AlgoMark.tsx'
import { ALGORAND_SWAP_TOKENS, type AlgoToken, algoTokenOf, popularAlgoToken } from './algoToken.ts'
import { useAlgorandT } from './texts.ts'

interface PickerProps {
  label: string
  held: readonly AlgoToken[]
  onPick: (id: bigint) => void
}

const MOST_RESULTS = 20

export function AlgorandTokenPicker({ value, ...picker }: PickerProps & { value: AlgoToken }) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <CoinButton
        label={picker.label}
        mark={<AlgoMark token={value} />}
        symbol={value.symbol}
        note={value.id === 0n ? 'Algorand' : `#${value.id}`}
        onClick={() => setIsOpen(true)}
      />
      {isOpen && <PickerSheet {...picker} onClose={() => setIsOpen(false)} />}
    </>
  )
}

function PickerSheet({ label, held, onPick, onClose }: PickerProps & { onClose: () => void }) {
  const t = useAlgorandT()
  const parts = useChainPartsT()
  const [text, setText] = useState('')
  const wanted = text.trim().toLowerCase()
  const search = useQuote(wanted.length < 2 ? undefined : wanted, (query) => searchAlgorandAssets(query), {
    debounceMs: 300,
  })
  const list = (title: string, tokens: readonly AlgoToken[]) =>
    tokens.length > 0 && (
      <div className="z-pane z-rows">
        <h2 className="z-rows__head">{title}</h2>
        {tokens.map((token) => (
          <Row
            key={token.id}
            mark={<AlgoMark token={token} />}
            name={
              <>
                {token.symbol} <VerificationBadge verification={token.verification} />
              </>
            }
            note={token.id === 0n ? t('tok.native') : `${token.name} · #${token.id}`}
            onClick={() => {
              onPick(token.id)
              onClose()
            }}
          />
        ))}
      </div>
    )
  return (
    <BottomSheet title={label} className="z-sheet--picker" onClose={onClose}>
      <SearchField label={t('sw.search')} value={text} onChange={setText} autoFocus />
      <div className="z-picker">
        {search.is === 'idle' && list(t('sw.popular'), ALGORAND_SWAP_TOKENS)}
        {search.is === 'idle' &&
          list(
            t('sw.yours'),
            held.filter(({ id }) => !popularAlgoToken(id)),
          )}
        {search.quote && list(t('sw.results'), search.quote.slice(0, MOST_RESULTS).map(algoTokenOf))}
        <p className="z-note" role="status">
          {search.is === 'loading' && parts('searching')}
          {search.is === 'failed' && humanizeError(search.error)}
          {search.quote?.length === 0 && parts('noResults')}
        </p>
      </div>
    </BottomSheet>
  )
}
