import { useState, type ReactNode } from 'react'

import { BigButton } from './BigButton.tsx'
import { usePartsT } from './partTexts.ts'
import { Rows } from './Rows.tsx'

const PAGE = 25

/** Rows that may be thousands, a page at a time. A search around them is their `key`. */
export function PagedRows<Item>({
  items,
  label,
  children,
}: {
  items: readonly Item[]
  label?: string | undefined
  /** Draws one row, with its key. */
  children: (item: Item, at: number) => ReactNode
}) {
  const t = usePartsT()
  const [shown, setShown] = useState(PAGE)
  const more = items.length - shown
  return (
    <div className="z-group">
      <Rows {...(label && { label })}>{items.slice(0, shown).map(children)}</Rows>
      {more > 0 && (
        <BigButton variant="ghost" onClick={() => setShown(shown + PAGE)}>
          {t('rows.more', { count: more })}
        </BigButton>
      )}
    </div>
  )
}
