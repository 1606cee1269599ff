import { LastKnown } from '#app/ui/LastKnown.tsx'
import { type BookLevel, OrderBook } from '#app/ui/trade/OrderBook.tsx'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import { englishNumber } from '#lib/format/englishNumber.ts'

import { useBookT } from './texts.ts'
import type { BookMarket } from './ticket.ts'
import { useKuruRead } from './useKuruDesk.ts'

export function BookCard<Market extends BookMarket & { address: string }>({
  market,
  read,
  onPick,
}: {
  market: Market
  read: (market: Market) => Promise<{ bids: readonly BookLevel[]; asks: readonly BookLevel[] }>
  onPick: (price: string) => void
}) {
  const t = useBookT()
  const { data: book, isError, dataUpdatedAt } = useKuruRead(['book', market.address], () => read(market))
  const [bid = 0, ask = 0] = [book?.bids[0]?.[0], book?.asks[0]?.[0]]
  const isQuoted = bid > 0 && ask > 0
  // All figures of a column get as many decimals, so that their digits align: prices as the finest of them.
  const levels = [...(book?.bids ?? []), ...(book?.asks ?? [])]
  const pricePlaces = Math.max(0, ...levels.map(([price]) => decimalsIn(price)))
  const sizePlaces = levels.some(([, size]) => size >= 1000) ? 2 : 4
  return (
    <>
      <OrderBook
        label={t('kuru.book.title', market)}
        base={market.base}
        quote={market.quote}
        book={book}
        stale={isError}
        middle={
          isQuoted ? withPlaces((bid + ask) / 2, pricePlaces, pricePlaces + 1) : t('kuru.book.noQuotes')
        }
        spread={isQuoted ? t('kuru.book.spread', { pct: (((ask - bid) / ask) * 100).toFixed(3) }) : undefined}
        empty={t('kuru.book.empty')}
        priceText={(price) => withPlaces(price, pricePlaces)}
        sizeText={(size) => withPlaces(size, sizePlaces)}
        onPick={(price) => onPick(numToPlain(price))}
      />
      {isError && book && <LastKnown sinceMs={dataUpdatedAt} />}
    </>
  )
}

const withPlaces = (value: number, places: number, most = places) =>
  englishNumber(value, { minimumFractionDigits: places, maximumFractionDigits: most })

const decimalsIn = (price: number) => Math.min(10, numToPlain(price).split('.')[1]?.length ?? 0)
