import type { EvmCall } from '#chains/evm/examineCall.ts'
import { feeOf } from '#core/chains/fees.ts'
import { NADFUN_CONTRACTS } from '#portfolio/launchpads/core/nadFunContracts.ts'
import { nadFunLaunchData } from '#swap/curve/nadFunCalldata.ts'
import { nadFunDeadline } from '#swap/curve/nadFunDeadline.ts'

import type { LaunchPlan } from './prepareLaunch.ts'

export async function launchCall({
  coin,
  deployFee,
  firstBuy,
}: Pick<LaunchPlan, 'coin' | 'deployFee' | 'firstBuy'>): Promise<EvmCall> {
  const buyQuoteAmount = firstBuy - feeOf(firstBuy)
  const data = nadFunLaunchData({ ...coin, buyQuoteAmount, deadline: await nadFunDeadline() })
  return { to: NADFUN_CONTRACTS.V2.ROUTER, value: deployFee + buyQuoteAmount, data }
}
