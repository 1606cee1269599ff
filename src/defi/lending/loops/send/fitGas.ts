// Monad charges for the gas limit, not for the gas used, and its estimates for nested calls are generous.

import { type Address, toHex } from 'viem'
import { estimateGas } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { bpsOf } from '#lib/amounts/bps.ts'

const LEAST_PAD_BPS = 12_500
/** The margin of every other transaction: interest that starts to accrue in the block takes gas that no dry run saw. */
const ESTIMATE_MARGIN_BPS = 12_000
const MOST_PROBES = 12

/** Without an estimate the call stays as it is, and the pipeline's dry run finds out why. */
export async function withFittedGas(
  client: EvmClient,
  account: Address,
  step: LoopCall,
  padBps?: number,
): Promise<LoopCall & { gas?: bigint }> {
  const estimate = await estimateGas(client, { account, ...step, prepare: false }).catch(() => undefined)

  // Asks one node directly: the client would repeat every probe that runs out of gas, on all nodes.
  const [node] = client.transport.transports
  if (estimate === undefined || !node) return step
  const probe = { from: account, to: step.to, data: step.data, value: toHex(step.value) }
  const passes = (gas: bigint) =>
    node
      .request({ method: 'eth_call', params: [{ ...probe, gas: toHex(gas) }, 'latest'] }, { retryCount: 0 })
      .then(
        () => true,
        () => false,
      )
  return { ...step, gas: await fitGas(estimate, passes, padBps) }
}

export async function fitGas(
  estimate: bigint,
  passes: (gas: bigint) => Promise<boolean>,
  padBps = ESTIMATE_MARGIN_BPS,
): Promise<bigint> {
  const cap = bpsOf(estimate, padBps)
  const least = await minPassingGas(estimate, passes)
  const fitted = least === undefined ? cap : bpsOf(least, Math.max(padBps, LEAST_PAD_BPS))
  return fitted < cap ? fitted : cap
}

async function minPassingGas(estimate: bigint, passes: (gas: bigint) => Promise<boolean>) {
  if (!(await passes(estimate))) return undefined
  let [low, high] = [PLAIN_TRANSFER_GAS, estimate]
  for (let probes = 0; probes < MOST_PROBES && high - low > high / 32n; probes++) {
    const middle = (low + high) / 2n
    if (await passes(middle)) high = middle
    else low = middle
  }
  return high
}
