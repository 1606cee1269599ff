import { encodePqExecute, PQ_ROLE_HOT, type PqCall } from '#core/pq/pqAccount.ts'
import { UserError } from '#lib/UserError.ts'
import { pqHotKeyExhausted } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import { estimatePqCallGas } from './estimatePqCallGas.ts'
import type { PqDraftOf } from './examinePqOperation.ts'
import { type PqOutcome, type PqRequest, submitPqUserOp } from './submitPqUserOp.ts'

/** What was measured for a swap's quote. Nothing is signed that would take more. */
export interface PqPin {
  readonly maxFee: bigint
  readonly callGas: bigint
  /** What the swap takes of the network's own coin. Its calls also move what they bring in. */
  readonly value: bigint
}

export interface PqCallsRequest extends PqRequest {
  /** They run as one batch: all or none. */
  readonly calls: readonly PqCall[]
  readonly pin?: PqPin | undefined
}

/** Runs calls from the post-quantum account, which is created on the way if it is new. Never throws. */
export function sendPqCalls({ calls, pin, ...request }: PqCallsRequest): Promise<PqOutcome> {
  return submitPqUserOp(request, draftPqCalls(calls, pin))
}

export function draftPqCalls(calls: readonly PqCall[], pin?: PqPin): PqDraftOf {
  return async (state) => {
    if (calls.length === 0) throw new UserError(t('nothing'))
    if (pqHotKeyExhausted(state)) throw new UserError(t('keySpent'))
    const callGas = await estimatePqCallGas(state, calls)
    if (pin && callGas > pin.callGas) throw new UserError(t('needsMoreThanQuoted'))
    return {
      role: PQ_ROLE_HOT,
      callData: encodePqExecute(calls),
      callGas: pin?.callGas ?? callGas,
      value: pin?.value ?? calls.reduce((sum, { value }) => sum + value, 0n),
      maxFee: pin?.maxFee,
      recheck: () => estimatePqCallGas(state, calls),
    }
  }
}
