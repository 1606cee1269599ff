import { useState } from 'react'

import type { BoardEntry } from '#defi/lending/loops/core/model/buildLoopBoard.ts'

import type { Wanted } from './FinderInputs.tsx'

/**
 * The chosen market, else the best. It stays when a new snapshot ranks them anew, with its plan and the news
 * of its action, and while something is sent even off the list.
 */
export function useShownEntry(
  entries: readonly BoardEntry[],
  wanted: Wanted,
  frozen: boolean,
): BoardEntry | undefined {
  const [shown, setShown] = useState<{ entry: BoardEntry | undefined; wanted: Wanted }>()
  const idOf = (entry: BoardEntry | undefined) => entry?.pick.market.id
  const listed = (id: string | undefined) => entries.find((entry) => idOf(entry) === id)
  const last = shown?.wanted === wanted ? shown.entry : undefined
  const entry = listed(wanted.marketId) ?? listed(idOf(last)) ?? (frozen && last ? last : entries[0])
  if (idOf(shown?.entry) !== idOf(entry) || shown?.wanted !== wanted) setShown({ entry, wanted })
  return entry
}
