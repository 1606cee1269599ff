import type { StarknetFeeEstimate } from '#core/chains/starknet/starknetFees.ts'
import {
  rpcDeployAccount,
  rpcInvoke,
  type StarknetDeploy,
  type StarknetInvoke,
} from '#core/chains/starknet/starknetRpcBodies.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { BLOCK_NOT_FOUND, hasCode, starknetRpc } from './starknetRpc.ts'

export interface StarknetFees {
  readonly deploy: StarknetFeeEstimate | null
  readonly invoke: StarknetFeeEstimate
}

/** A dry run of the calls, after the account's deployment if there is one. Nothing is signed for it. */
export function estimateStarknetFees(
  invoke: StarknetInvoke,
  deploy: StarknetDeploy | null,
  fetch?: Fetch,
): Promise<StarknetFees> {
  const request = [...(deploy ? [rpcDeployAccount(deploy)] : []), rpcInvoke(invoke)]
  const readFees = (result: unknown): StarknetFees => {
    const [first, second] = asList(result)
    return { deploy: deploy && readEstimate(first), invoke: readEstimate(deploy ? second : first) }
  }
  const at = (block_id: string) =>
    starknetRpc(
      'starknet_estimateFee',
      { request, simulation_flags: ['SKIP_VALIDATE'], block_id },
      readFees,
      fetch,
    )
  return at('pre_confirmed').catch((error: unknown) => {
    if (hasCode(error, BLOCK_NOT_FOUND)) return at('latest')
    throw error
  })
}

function readEstimate(entry: unknown): StarknetFeeEstimate {
  const fields = asRecord(entry)
  const read = (name: string, olderName = name) => asUnits(fields[name] ?? fields[olderName]) ?? 0n
  const overallFee = read('overall_fee')
  if (overallFee === 0n) throw new TypeError('Fee estimate failed')
  return {
    l1GasConsumed: read('l1_gas_consumed', 'gas_consumed'),
    l1GasPrice: read('l1_gas_price', 'gas_price'),
    l2GasConsumed: read('l2_gas_consumed'),
    l2GasPrice: read('l2_gas_price'),
    l1DataGasConsumed: read('l1_data_gas_consumed', 'data_gas_consumed'),
    l1DataGasPrice: read('l1_data_gas_price', 'data_gas_price'),
    overallFee,
  }
}
