import { activeChain } from '#chains/activeChain.ts'
import { takeEvmFee } from '#chains/evm/evmFee.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { report } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { randomId } from '#lib/randomId.ts'
import { type CurveTrade, sendFeeOf } from '#swap/curve/curveTrade.ts'
import { onLedger } from '#swap/curve/onLedger.ts'

import { launchCall } from './launchCall.ts'
import type { LaunchPlan } from './prepareLaunch.ts'
import { launchT as t } from './texts.ts'

/** Creates the coin with its first buy, then sends the service fee on that buy. Once for each plan; never throws. */
export function launchNadFunCoin(
  plan: LaunchPlan,
  { account, keyring, onProgress }: Pick<CurveTrade, 'account' | 'keyring' | 'onProgress'>,
): Promise<EvmOutcome> {
  return payOnce(plan, async () => {
    const { firstBuy, networkFee } = plan
    const payer = { chain: activeChain('monad'), account, keyring, job: randomId() }
    const call = await launchCall(plan)
    const outcome = await sendCall({
      ...payer,
      call,
      mostFee: networkFee?.most,
      wouldRevert: () => t('launch.err.wouldRevert'),
      // Sent again, it would be a second coin with a second first buy.
      once: 'nad.fun launch',
      ...onLedger(call, onProgress),
    })
    if (outcome.is !== 'done') return outcome
    const onStatus = (doing: string) => report(onProgress, { doing })
    await sendFeeOf('nad.fun launch first buy', (onSent) =>
      takeEvmFee({ ...payer, token: 'native', basisRaw: firstBuy, side: 'input', onStatus, onSent }),
    )
    return outcome
  })
}
