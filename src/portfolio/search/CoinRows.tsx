import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { type CoinId, COINS } from '#core/chains/coinNetworks.ts'

import { MIN_QUERY_LENGTH } from './core/tokenSearchResult.ts'
import { useSearchT } from './texts.ts'

/** NEAR Intents brings them. */
export function useCoinHits(text: string, without: readonly CoinId[] = []) {
  const { has, open } = usePanels()
  const wanted = text.trim().toLowerCase()
  if (wanted.length < MIN_QUERY_LENGTH || !has('intents')) return []
  return COINS.filter(
    ({ id, name, symbol, aka = [], intents }) =>
      intents &&
      !without.includes(id) &&
      [name, symbol, ...aka].some((word) => word.toLowerCase().startsWith(wanted)),
  ).map(({ id, name, symbol }) => {
    const title = `${name} · ${symbol}`
    return {
      id,
      symbol,
      name: title,
      open: () => open('intents', { initial: { to: symbol, toChain: id }, title }),
    }
  })
}

/** Where these coins are got. */
export function CoinRows({ hits }: { hits: ReturnType<typeof useCoinHits> }) {
  const t = useSearchT()
  return hits.map(({ id, symbol, name, open }) => (
    <Row
      key={id}
      mark={<TokenIcon symbol={symbol} chainId={id} />}
      name={name}
      note={t('search.viaIntents')}
      go
      onClick={open}
    />
  ))
}

/** What a search that found nothing leads to. */
export function CoinsElsewhere() {
  const t = useSearchT()
  const { has, open } = usePanels()
  if (!has('intents')) return null
  return (
    <Row
      icon="trade"
      name={t('search.elsewhere')}
      note={t('search.elsewhereNote')}
      go
      onClick={() => open('intents')}
    />
  )
}
