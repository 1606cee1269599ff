import { commonT } from '#app/i18n/common.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import type { PqFee } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import { coinSum } from './sums.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** What a payment costs the account, and who pays it first. */
export function feeFacts({ chain, coin }: PqAccountView, fee: PqFee): FactList {
  return {
    [t('feeAbout')]: <Money>{coinSum(fee.about, chain)}</Money>,
    [commonT('common.networkFeeMost')]: <Money>{coinSum(fee.most, chain)}</Money>,
    [t('from')]: (
      <>
        {t('title', coin)} <small>{t('subtitle', { network: chain.name })}</small>
      </>
    ),
  }
}
