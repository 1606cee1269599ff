import { encodePqRotate, PQ_ROLE_ROOT } from '#core/pq/pqAccount.ts'
import { UserError } from '#lib/UserError.ts'
import { PQ_ROTATE_CALL_GAS } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import type { PqDraftOf } from './examinePqOperation.ts'
import type { PqOwner } from './loadPqAccount.ts'
import { type PqOutcome, type PqRequest, submitPqUserOp } from './submitPqUserOp.ts'

/** The account itself says which everyday key it has, so a rotation that lands unseen locks nobody out. Never throws. */
export const rotatePqHotKey = (request: PqRequest): Promise<PqOutcome> =>
  submitPqUserOp(request, draftPqRotation(request))

export function draftPqRotation({ account, keyring }: PqOwner): PqDraftOf {
  return async ({ deployed, hotIndex, net }) => {
    if (!deployed) throw new UserError(t('notUsedYet'))
    const { nextHot } = await keyring.pqAccountInfo(account.id, hotIndex, net)
    const callData = encodePqRotate(nextHot, hotIndex + 1)
    return { role: PQ_ROLE_ROOT, callData, callGas: PQ_ROTATE_CALL_GAS, value: 0n }
  }
}
