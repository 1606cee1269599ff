import type { QueryClient } from '@tanstack/react-query'

import { searchTokensAnew } from './searchTokensAnew.ts'

/** Money has moved: balances and history are read anew, where a screen shows them. */
export function refreshMoney(queries: QueryClient): void {
  searchTokensAnew()
  for (const family of ['portfolio', 'external-balances', 'stock-holdings', 'activity', 'agent-vault'])
    void queries.invalidateQueries({ queryKey: [family] })
}
