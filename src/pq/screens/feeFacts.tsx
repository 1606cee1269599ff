import type { FactList } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'

import { coinSum } from './sums.ts'
import { pqT as t } from './texts.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** What a payment costs the account, and who pays it first. */
export function feeFacts({ chain, fees }: PqAccountView): FactList {
  return {
    [t('feeAbout')]: <Money>{coinSum(fees?.estimate, chain)}</Money>,
    [t('feeMost')]: <Money>{coinSum(fees?.limit, chain)}</Money>,
    [t('from')]: (
      <>
        {t('title')} <small>{chain.name}</small>
      </>
    ),
  }
}
