/*
 * Draws rows as native radio buttons inside labels, so a press anywhere on a row chooses it. The
 * choice belongs to the caller: a press only calls `onChoose`, and the mark moves once `chosen`
 * comes back changed.
 */
import { useId, type ReactNode } from 'react'

export interface RadioRow<Id extends string | number> {
  id: Id
  name: ReactNode
  note?: ReactNode
  value?: ReactNode
  under?: ReactNode
  /**
   * Blocks this row alone; `disabled` on the whole list blocks it as well.
   */
  disabled?: boolean
}

/** One of several rows with their figures: the routes of a swap, the levels of a fee. Arrow keys move between them. */
export function RadioRows<Id extends string | number>({
  label,
  rows,
  chosen,
  onChoose,
  disabled = false,
}: {
  label: string
  rows: readonly RadioRow<Id>[]
  /**
   * With `undefined`, no row is marked.
   */
  chosen: Id | undefined
  onChoose: (id: Id) => void
  disabled?: boolean
}) {
  // Radios with one name exclude each other, so each list needs its own name to stay independent
  // of others on the page.
  const group = useId()
  return (
    <div className="z-pane z-rows z-rows--tight" role="radiogroup" aria-label={label}>
      {rows.map((row) => (
        <label key={row.id} className="z-row z-row--radio">
          <input
            className="z-radio"
            type="radio"
            name={group}
            checked={row.id === chosen}
            disabled={disabled || row.disabled}
            onChange={() => onChoose(row.id)}
          />
          <span className="z-row__a">
            <span className="z-name">{row.name}</span>
            {row.note && <span className="z-note">{row.note}</span>}
          </span>
          <span className="z-row__b">
            <span className="z-value z-money">{row.value}</span>
            {row.under && <span className="z-sub z-money">{row.under}</span>}
          </span>
        </label>
      ))}
    </div>
  )
}
