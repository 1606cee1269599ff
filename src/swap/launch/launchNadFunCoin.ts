import { activeChain } from '#chains/activeChain.ts'
import { takeEvmFee } from '#chains/evm/evmFee.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { feeOf } from '#core/chains/fees.ts'
import { report } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { NADFUN_CONTRACTS } from '#portfolio/launchpads/core/nadFunContracts.ts'
import { type CurveTrade, logUnpaidFee } from '#swap/curve/curveTrade.ts'
import { nadFunLaunchData } from '#swap/curve/nadFunCalldata.ts'
import { nadFunDeadline } from '#swap/curve/nadFunDeadline.ts'
import { onLedger } from '#swap/curve/onLedger.ts'

import type { LaunchPlan } from './prepareLaunch.ts'
import { launchT as t } from './texts.ts'

/** Creates the coin with its first buy, then sends the service fee on that buy. Once for each plan; never throws. */
export function launchNadFunCoin(
  plan: LaunchPlan,
  { account, keyring, onProgress }: Pick<CurveTrade, 'account' | 'keyring' | 'onProgress'>,
): Promise<EvmOutcome> {
  return payOnce(plan, async () => {
    const { coin, deployFee, firstBuy } = plan
    const payer = { chain: activeChain('monad'), account, keyring }
    const buyQuoteAmount = firstBuy - feeOf(firstBuy)
    const data = nadFunLaunchData({ ...coin, buyQuoteAmount, deadline: await nadFunDeadline() })
    const call = { to: NADFUN_CONTRACTS.V2.ROUTER, value: deployFee + buyQuoteAmount, data }
    const outcome = await sendCall({
      ...payer,
      call,
      wouldRevert: () => t('launch.err.wouldRevert'),
      // Sent again, it would be a second coin with a second first buy.
      once: 'nad.fun launch',
      ...onLedger(call, onProgress),
    })
    if (outcome.is !== 'done') return outcome
    const onStatus = (doing: string) => report(onProgress, { doing })
    await logUnpaidFee(
      'nad.fun launch first buy',
      takeEvmFee({ ...payer, token: 'native', basisRaw: firstBuy, side: 'input', onStatus }),
    )
    return outcome
  })
}
