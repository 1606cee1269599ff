import type { Query, QueryClient } from '@tanstack/react-query'

import { pause } from '#lib/pause.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { searchTokensAnew } from './searchTokensAnew.ts'

/** A page that somebody looks at reads them every minute. */
const OLD_MS = 90_000
/** Somebody has pressed a button. */
const WAIT_MS = 5000

/**
 * A page in the background reads no balances, and coins may have come since. Whoever is about to propose a part of them
 * waits here until they are read anew; not for long, as one network may be silent.
 */
export async function readOldBalances(queries: QueryClient, waitMs = WAIT_MS): Promise<void> {
  const isOld = ({ state }: Query) => Date.now() - state.dataUpdatedAt > OLD_MS
  const old = { queryKey: ['portfolio'], type: 'active', predicate: isOld } as const
  if (queries.getQueryCache().findAll(old).length === 0) return
  searchTokensAnew()
  await withTimeout(queries.refetchQueries(old, { cancelRefetch: false }), waitMs)
  // The screens hear of them a moment later.
  await pause(0)
}
