import './orderBook.css'

import { memo, useRef, useState, type CSSProperties } from 'react'

import { Ghost } from '#app/ui/Ghost.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { useArrowRows } from '#app/ui/useArrowRows.ts'
import { useHolding } from '#app/ui/useHolding.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

import { useTradePartsT } from './texts.ts'

export type BookLevel = readonly [price: number, size: number]

const LEVELS = 8

interface LevelProps {
  priceText: (price: number) => string
  sizeText: (size: number) => string
  onPick: (price: number) => void
}

/** Its height never depends on the book. On a touch screen three levels a side show, and the rest unfolds. */
export function OrderBook({
  label,
  base,
  quote,
  book,
  middle,
  spread,
  empty,
  stale = false,
  onPick,
  ...texts
}: LevelProps & {
  label: string
  base: string
  quote: string
  /** Best first, one level for each price. Undefined while it loads. */
  book: { asks: readonly BookLevel[]; bids: readonly BookLevel[] } | undefined
  /** The mid price, or that there is none. */
  middle: string
  spread?: string | undefined
  /** Said when neither side has a level. */
  empty: string
  /** The venue stopped answering: the depth bars turn to dots. Say since when with `LastKnown`. */
  stale?: boolean
}) {
  const t = useTradePartsT()
  const [open, setOpen] = useState(false)
  const pick = useLatestCallback(onPick)
  const shown = book ? [...book.asks.slice(0, LEVELS), ...book.bids.slice(0, LEVELS)] : undefined
  // The scale is inherited, so a new largest level redraws no other row.
  const scale = { '--largest': Math.max(1, ...(shown ?? []).map(([, size]) => size)) } as CSSProperties
  const side = (name: 'asks' | 'bids') => (
    <Side key={`${name} ${base} ${quote}`} name={name} levels={book?.[name]} onPick={pick} {...texts} />
  )
  return (
    <section
      className="z-pane z-book"
      aria-label={label}
      aria-busy={!book}
      data-open={open}
      data-stale={stale}
      style={scale}
    >
      <p className="z-book__head">
        <span>{t('price', { symbol: quote })}</span>
        <span>{t('size', { symbol: base })}</span>
      </p>
      {side('asks')}
      <div className="z-book__mid">
        <p>
          <b>{book ? middle : <Ghost width={5} />}</b>
          <span className="z-note">{spread}</span>
        </p>
        <IconButton icon="chevron" label={t('levels')} expanded={open} onClick={() => setOpen(!open)} />
      </div>
      {side('bids')}
      {shown?.length === 0 && <p className="z-note z-book__empty">{empty}</p>}
    </section>
  )
}

/** Under a pointer or the keyboard the prices stay where they are; their sizes go on changing. */
function Side({
  name,
  levels,
  priceText,
  sizeText,
  onPick,
}: LevelProps & { name: 'asks' | 'bids'; levels: readonly BookLevel[] | undefined }) {
  const t = useTradePartsT()
  const { holding, holders } = useHolding()
  const [held, setHeld] = useState<number[]>()
  const ladder = useRef<HTMLOListElement>(null)
  useArrowRows(ladder, 'li')
  const live = (levels ?? []).slice(0, LEVELS).map(([price]) => price)
  if (holding && !held && live.length > 0) setHeld(live)
  if (!holding && held) setHeld(undefined)
  const sizes = new Map(levels)
  return (
    <ol
      ref={ladder}
      className={`z-book__${name}`}
      data-tone={name === 'asks' ? 'bad' : 'good'}
      aria-label={t(name)}
      {...holders}
    >
      {(held ?? live).map((price) => {
        const size = sizes.get(price) ?? 0
        return (
          <Level
            key={price}
            price={price}
            size={size}
            priceText={priceText(price)}
            sizeText={sizeText(size)}
            onPick={onPick}
          />
        )
      })}
    </ol>
  )
}

const Level = memo(function Level(level: {
  price: number
  size: number
  priceText: string
  sizeText: string
  onPick: (price: number) => void
}) {
  return (
    <li>
      <button
        type="button"
        style={{ '--size': level.size } as CSSProperties}
        onClick={() => level.onPick(level.price)}
      >
        <span>{level.priceText}</span> <span>{level.sizeText}</span>
      </button>
    </li>
  )
})
