import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, onTestFinished, test } from 'vitest'

import { readOldBalances } from './readOldBalances.ts'
import { tokenSearchDueSince } from './searchTokensAnew.ts'

test.each([
  ['a minute', 60_000, 'old'],
  ['an hour', 3_600_000, 'new'],
])('balances of %s ago, also of coins that nobody lists', async (_, age, read) => {
  const [queries, queryKey] = [new QueryClient(), ['portfolio']]
  queries.setQueryData(queryKey, 'old', { updatedAt: Date.now() - age })
  const queryFn = async () => (tokenSearchDueSince() > 0 ? 'new' : 'unsearched')
  const screen = new QueryObserver(queries, { queryKey, queryFn, staleTime: Infinity })
  onTestFinished(screen.subscribe(() => {}))
  await readOldBalances(queries)
  expect(queries.getQueryData(queryKey)).toBe(read)
})
