import { zcash } from '#config/deployment/zcash.ts'
import { UserError } from '#lib/UserError.ts'

const CURRENT_BRANCH_ID = 0x37a5165b
const BLOCKS_VALID = 40
const LEAST_BLOCKS_VALID = 3

export interface ZcashValidity {
  /** The rules that the transaction is made for; no other rules take it. */
  branchId: number
  expiryHeight: number
}

/**
 * For which rules and how long a transaction made now is valid. `nextBranchId` is what a node says about the next
 * block, if it says anything.
 */
export function zcashValidity(height: number, nextBranchId?: number | null): ZcashValidity {
  if (!Number.isSafeInteger(height) || height <= 0)
    throw new UserError(
      "Zcash's current block height is unknown, so ZELVAR can't build this transaction safely. Try again.",
    )
  const { nu7BranchId, nu7Height } = zcash
  const next = height + 1
  const expiryHeight = next + BLOCKS_VALID
  if (typeof nextBranchId === 'number' && nextBranchId !== CURRENT_BRANCH_ID && nextBranchId !== nu7BranchId)
    throw new UserError(
      'Zcash has upgraded past what this version of ZELVAR can sign. Update ZELVAR to send ZEC.',
    )
  // A node knows better than our table when the upgrade is.
  const isUpgraded = typeof nextBranchId === 'number' ? nextBranchId === nu7BranchId : next >= nu7Height
  if (isUpgraded) return { branchId: nu7BranchId, expiryHeight }
  const lastBefore = nu7Height > next ? Math.min(expiryHeight, nu7Height - 1) : expiryHeight
  if (lastBefore <= next + LEAST_BLOCKS_VALID)
    throw new UserError(
      'Zcash is about to upgrade (NU7). Try again in a few minutes, once the upgrade block is mined.',
    )
  return { branchId: CURRENT_BRANCH_ID, expiryHeight: lastBefore }
}
