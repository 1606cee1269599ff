import { useEffect, useRef, useState, type ReactNode } from 'react'

/** Fills whole lines, whether the rows stand in one, two or three columns. */
const PORTION = 12
/** Portions this near to the window are drawn. */
const MARGIN = '1200px 0px'

/** Rows that may be thousands: only those near the window are there. Each `Rows` or grid around it keeps its look. */
export function LongList<Item>({
  items,
  className = '',
  children,
}: {
  items: readonly Item[]
  /** Arranges the rows of each portion. */
  className?: string
  /** Draws one row, with its key. */
  children: (item: Item) => ReactNode
}) {
  const portions = Array.from({ length: Math.ceil(items.length / PORTION) }, (_, at) =>
    items.slice(at * PORTION, (at + 1) * PORTION),
  )
  return portions.map((portion, at) => (
    <Portion key={at} className={className} rows={portion.length} first={at === 0}>
      {() => portion.map(children)}
    </Portion>
  ))
}

function Portion({
  className,
  rows,
  first,
  children,
}: {
  className: string
  rows: number
  first: boolean
  children: () => ReactNode
}) {
  const place = useRef<HTMLDivElement>(null)
  const [near, setNear] = useState(first || typeof IntersectionObserver === 'undefined')
  const [height, setHeight] = useState<number>()
  useEffect(() => {
    const element = place.current
    if (!element || typeof IntersectionObserver === 'undefined') return
    const observer = new IntersectionObserver(
      (changes) => {
        const entry = changes.at(-1)
        // A list that is hidden behind its detail keeps its rows: the focus, and the scroll with it, return to one.
        if (!entry || element.checkVisibility?.() === false) return
        // Rows that scroll out of sight keep their height, so that nothing on the screen moves.
        if (!entry.isIntersecting && entry.boundingClientRect.height > 0)
          setHeight(entry.boundingClientRect.height)
        setNear(entry.isIntersecting)
      },
      { rootMargin: MARGIN },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  const room = height === undefined ? `calc(var(--z-row-h) * ${rows})` : `${height}px`
  return (
    <div ref={place} className={near ? className : undefined} style={near ? undefined : { height: room }}>
      {near && children()}
    </div>
  )
}
