import type { EvmCall } from '#chains/evm/examineCall.ts'
import { activeChain } from '#chains/activeChain.ts'
import { nativePayment } from '#chains/evm/nativePayment.ts'
import type { SendCall } from '#chains/evm/sendCall.ts'
import { type OnProgress, report } from '#lib/outcome.ts'

/**
 * Enters a call that spends MON in the ledger: after a reload the pending strip shows it, so that nobody pays again
 * for what seems to have vanished. The screen still can't be left early, since the service fee is signed afterwards.
 */
export function onLedger(
  { to, value }: EvmCall,
  onProgress: OnProgress | undefined,
): Pick<SendCall, 'record' | 'onProgress'> {
  if (!to || !value) return { onProgress }
  return {
    record: { ...nativePayment(activeChain('monad'), to, value), use: 'trade' },
    onProgress: (progress) => report(onProgress, { ...progress, recorded: false }),
  }
}
