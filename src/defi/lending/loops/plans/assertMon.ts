import { formatEther } from 'viem'

import { FeeShort } from '#app/i18n/FeeShort.ts'
import { tooMuch } from '#chains/tooMuch.ts'
import { movableRaw } from '#core/chains/gasReserve.ts'
import { toBaseUnits } from '#defi/lending/loops/core/plan/sizing.ts'
import type { HeldMon } from '#defi/lending/loops/markets/tokenReads.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { UserError } from '#lib/UserError.ts'

/** Throws where an account can't put in so much MON and still pay for the calls. */
export function assertMon(held: HeldMon, need: bigint, gasReserveMon: number): void {
  const gas = toBaseUnits(gasReserveMon, 18)
  const refusal = tooMuch(held, need + gas, t('err.mon', { need: formatEther(need), gas: formatEther(gas) }))
  if (refusal)
    throw new UserError(refusal, { cause: new FeeShort(lendChain(), need + gas - movableRaw(held)) })
}
