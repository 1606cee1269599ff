import { useCallback } from 'react'

import { nameOf } from '#app/contacts/people.ts'
import { usePeople } from '#chains/people/usePeople.ts'

import type { ActivityRow } from './activityRow.ts'

export type NameOf = (row: ActivityRow) => string | undefined

/** Who is on the other side, as far as the wallet knows. */
export function useNameOf(): NameOf {
  const { people } = usePeople()
  return useCallback(
    ({ counterparty }) => (counterparty ? nameOf(counterparty, people) : undefined),
    [people],
  )
}
