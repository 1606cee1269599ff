import { getAddress } from 'viem'
import { getCode } from 'viem/actions'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { SendCall } from '#chains/evm/sendCall.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { routeRefusal } from '#swap/core/refusals.ts'
import type { EvmExecution } from '#swap/core/route.ts'

import { refusedRoute } from './localizeRouteRefusal.ts'

const WOULD_REVERT =
  'Swap would revert on-chain — the quote may be stale or the token restricted. Refusing to sign.'

/**
 * `sendCall` does the dry run, the gas check and the rest. Throws for a target without code and for a value above
 * `maxValue`.
 */
export async function prepareRouteTx(
  chain: ChainDescriptor,
  { to, data, value }: Omit<EvmExecution['tx'], 'chainId'>,
  maxValue?: bigint,
): Promise<Pick<SendCall, 'call' | 'feeMarginPercent' | 'wouldRevert'>> {
  const address = getAddress(to)
  const code = await getCode(evmClient(chain), { address }).catch((error: unknown) => {
    throw refusedRoute(routeRefusal('noCode'), error)
  })
  if (!code) throw refusedRoute(routeRefusal('noCode'))
  if (maxValue !== undefined && value > maxValue) throw refusedRoute(routeRefusal('spendsMore'))
  return {
    call: { to: address, data, value },
    feeMarginPercent: 25,
    // The contract's reason only chooses among our own sentences.
    wouldRevert: (reason) => humanizeError(`${WOULD_REVERT} ${reason.slice(0, 140)}`),
  }
}
