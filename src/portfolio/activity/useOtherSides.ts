import { useMemo } from 'react'

import { lookalikesOf } from '#app/contacts/lookalikes.ts'
import { nameOf } from '#app/contacts/people.ts'
import { usePeople } from '#chains/people/usePeople.ts'

import type { ActivityRow } from './activityRow.ts'

export type NameOf = (row: ActivityRow) => string | undefined

interface OtherSides {
  /** Who is on the other side, as far as the wallet knows. */
  readonly nameOf: NameOf
  /** Whoever sent this has an address that is easily taken for a known one. */
  readonly isLookalike: (row: ActivityRow) => boolean
}

export function useOtherSides(rows: readonly ActivityRow[] | undefined): OtherSides {
  const { people } = usePeople()
  return useMemo(() => {
    const paid = (rows ?? []).flatMap(({ kind, counterparty }) => (kind === 'sent' && counterparty) || [])
    const lookalikeOf = lookalikesOf([...people.flatMap(({ addresses }) => addresses), ...paid])
    return {
      nameOf: ({ counterparty }) => (counterparty ? nameOf(counterparty, people) : undefined),
      isLookalike: ({ kind, counterparty }) =>
        kind === 'received' &&
        counterparty !== null &&
        !nameOf(counterparty, people) &&
        !paid.includes(counterparty) &&
        lookalikeOf(counterparty) !== undefined,
    }
  }, [people, rows])
}
