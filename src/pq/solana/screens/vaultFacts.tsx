import { commonT } from '#app/i18n/common.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { coinSum } from '#pq/screens/sums.ts'
import { PQ_SOL_RECORD_LAMPORTS } from '#pq/solana/loadPqSolanaVault.ts'
import { vaultT as t } from '#pq/solana/texts.ts'
import { pqT } from '#pq/texts.ts'

import type { PqVaultScreen } from './usePqVault.ts'

/** One signature each. */
const FEE_LAMPORTS = 5_000n
/** A long route takes two more than a payment from a new vault. */
const MOST_TRANSACTIONS = 8n

/** What an action costs the main account. */
export function vaultFacts({ chain, vault }: Pick<PqVaultScreen, 'chain' | 'vault'>): FactList {
  return {
    [commonT('common.networkFeeMost')]: <Money>{coinSum(FEE_LAMPORTS * MOST_TRANSACTIONS, chain)}</Money>,
    [t('record')]: vault && !vault.state && <Money>{coinSum(PQ_SOL_RECORD_LAMPORTS, chain)}</Money>,
    [pqT('from')]: (
      <>
        {t('title')} <small>{chain.name}</small>
      </>
    ),
  }
}
