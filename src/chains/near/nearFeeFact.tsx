import { commonT } from '#app/i18n/common.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { sendingT } from '#chains/texts.ts'
import { NEAR_DECIMALS, nearUpfrontYocto } from '#core/chains/near/nearCosts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { getNearReservePrice } from './getNearReservePrice.ts'
import { nearT as t } from './texts.ts'

/** The most that the network holds at a time for calls with so much gas each. Never throws. */
export const nearFeeFor = async (...gas: readonly bigint[]): Promise<bigint> =>
  nearUpfrontYocto(
    gas.reduce((most, one) => (one > most ? one : most), 0n),
    0n,
    await getNearReservePrice(),
  )

/** For a review. `name` where another network's fee stands beside it. Without a fee its line waits for one. */
export const nearFeeFact = (feeYocto: bigint | undefined, name = commonT('common.networkFee')): FactList => ({
  [name]: (
    <>
      {feeYocto === undefined ? (
        <Ghost width={9} />
      ) : (
        sendingT('feeMost', { sum: `${formatFineAmount(displayNumber(feeYocto, NEAR_DECIMALS), 4)} NEAR` })
      )}
      <small>{t('feeReturns')}</small>
    </>
  ),
})
