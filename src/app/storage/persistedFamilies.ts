import type { QueryKey } from '@tanstack/react-query'

/**
 * The first word of the query keys whose data is there again after a reload. When room runs out, the earlier ones keep
 * it.
 */
export const PERSISTED_FAMILIES: readonly string[] = [
  'portfolio',
  'external-balances',
  'zcash-shielded',
  'hidden-balances',
  'private-payments',
  'intents-tokens',
  'near-intents-catalog',
  'stock-holdings',
  'lb-positions',
  'monad-lst-yields',
  'near-metapool',
  'native-prices',
  'lfj-lb-pools',
  'activity',
  'nfts',
  'cash-outs',
  'pq-account',
  'pqbtc',
]

export function isPersistedQuery([family]: QueryKey): boolean {
  return typeof family === 'string' && PERSISTED_FAMILIES.includes(family)
}
