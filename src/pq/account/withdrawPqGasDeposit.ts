import { encodeFunctionData } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { ENTRY_POINT_ABI, ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { pqDepositReserve } from '#pq/core/pqGas.ts'

import { loadPqAccount } from './loadPqAccount.ts'
import { sendPqCalls } from './sendPqCalls.ts'
import type { PqOutcome, PqRequest } from './sendPqOperation.ts'
import { pqAccountT as t } from './texts.ts'

/** Moves what the entry point holds beyond the next fees into the account itself. Never throws. */
export async function withdrawPqGasDeposit(request: PqRequest): Promise<PqOutcome> {
  const { net = 'monad' } = request
  try {
    const [{ address, deposit }, fees] = await Promise.all([
      loadPqAccount(request, net),
      networkFees(evmClient(activeChain(net))),
    ])
    const reserve = pqDepositReserve(feeCap(fees), net)
    if (deposit <= reserve) throw new UserError(t('depositSmall'))
    const args = [address, deposit - reserve] as const
    const data = encodeFunctionData({ abi: ENTRY_POINT_ABI, functionName: 'withdrawTo', args })
    return await sendPqCalls({ ...request, calls: [{ to: ENTRY_POINT_V07, value: 0n, data }] })
  } catch (error) {
    return unsent(error)
  }
}
