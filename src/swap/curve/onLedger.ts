import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { SendCall } from '#chains/evm/sendCall.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { type OnProgress, report } from '#lib/outcome.ts'
import { NADFUN_DECIMALS } from '#portfolio/launchpads/core/nadFunToken.ts'

/**
 * Enters a call that spends MON in the ledger: after a reload the pending strip shows it, so that nobody pays again
 * for what seems to have vanished. The screen still can't be left early, since the service fee is signed afterwards.
 */
export function onLedger(
  { to, value }: EvmCall,
  onProgress: OnProgress | undefined,
): Pick<SendCall, 'record' | 'onProgress'> {
  if (!to || !value) return { onProgress }
  const amountUi = displayNumber(value, NADFUN_DECIMALS)
  return {
    record: { symbol: 'MON', amountUi, recipient: to, usdAtSend: null, passkeyAccount: false },
    onProgress: (progress) => report(onProgress, { ...progress, recorded: false }),
  }
}
