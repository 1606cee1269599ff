import { QueryClient } from '@tanstack/react-query'

import { AUSD } from '#send/pay/core/payTokens.ts'
import { claimKeyOf } from '#send/pay/links/escrow.ts'

/** What a claim link for 5 aUSD carries. */
export const CLAIM = {
  v: 1,
  kind: 'claim',
  secret: `0x${'11'.repeat(32)}`,
  token: AUSD.address,
  symbol: 'aUSD',
  decimals: 6,
  amount: '5',
  expiresAt: 0,
} as const

/** By default aUSD that can be claimed. */
export function escrowHolds(link: { token?: string; sender?: string; expiresAt: number }): QueryClient {
  const client = new QueryClient()
  const held = { token: AUSD.address, amount: 5n, status: 'open', isKnownCoin: true, ...link }
  client.setQueryData(['pay-link', claimKeyOf(CLAIM.secret)], held)
  return client
}
