import { useState } from 'react'

import { useHolding } from './useHolding.ts'

/**
 * Keeps live rows in their places while a pointer or the keyboard is on them, or while they are `coming`. Values go on
 * changing; a row that left stays, new ones join at the end. A change of `view` is the person's doing and shows at
 * once.
 */
export function useHeldOrder<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => string,
  view: string,
  { forPress = false, coming = false } = {},
) {
  const { holding, holders } = useHolding(forPress)
  const [last, setLast] = useState({ view, given: rows, shown: rows })
  const held = (holding || coming) && last.view === view
  const shown = !held ? rows : last.given === rows ? last.shown : inPlaces(last.shown, rows, keyOf)
  if (last.view !== view || last.given !== rows || last.shown !== shown) setLast({ view, given: rows, shown })
  return { shown, holders }
}

function inPlaces<Row>(before: readonly Row[], now: readonly Row[], keyOf: (row: Row) => string): Row[] {
  // A Map keeps the place of a key whose value is replaced.
  return [...new Map([...before, ...now].map((row) => [keyOf(row), row])).values()]
}
