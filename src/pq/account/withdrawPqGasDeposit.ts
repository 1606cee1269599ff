import { encodeFunctionData } from 'viem'

import { ENTRY_POINT_ABI, ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import { UserError } from '#lib/UserError.ts'
import { pqDepositReserve } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import type { PqDraftOf } from './examinePqOperation.ts'
import { readMaxFee } from './readPqFees.ts'
import { draftPqCalls } from './sendPqCalls.ts'
import { type PqOutcome, type PqRequest, submitPqUserOp } from './submitPqUserOp.ts'

/** Moves what the entry point holds beyond the next fees into the account itself. Never throws. */
export const withdrawPqGasDeposit = (request: PqRequest): Promise<PqOutcome> =>
  submitPqUserOp(request, draftPqWithdrawal)

export const draftPqWithdrawal: PqDraftOf = async (state) => {
  const { net, address, deposit } = state
  const reserve = pqDepositReserve(await readMaxFee(net), net)
  if (deposit <= reserve) throw new UserError(t('depositSmall'))
  const args = [address, deposit - reserve] as const
  const data = encodeFunctionData({ abi: ENTRY_POINT_ABI, functionName: 'withdrawTo', args })
  return draftPqCalls([{ to: ENTRY_POINT_V07, value: 0n, data }])(state)
}
