import type { FactList } from '#app/ui/Facts.tsx'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'

import { cdrT as t } from './texts.ts'

/** `networkFee` is missing where a relay pays it. */
export function vaultFacts(vaultFee: bigint, networkFee: bigint | undefined): FactList {
  return {
    [t('cdr.check.vaultFee')]: vaultFee > 0n && `${formatHidden(vaultFee, 18)} MON`,
    [t('cdr.check.network')]:
      networkFee === undefined
        ? t('cdr.check.sponsored')
        : t('cdr.check.atMost', { amount: formatHidden(networkFee, 18) }),
  }
}
