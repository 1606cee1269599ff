import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { whyBroken } from '#receipts/proofs/checkBundleChain.ts'
import { claimOf } from '#receipts/proofs/core/receiptClaim.ts'
import { whyNotProvable } from '#receipts/proofs/receiptWitness.ts'

export interface Range {
  readonly from: number
  readonly to: number
}

type ProvableReceipt = Parameters<typeof claimOf>[0]

/** By nonce. */
export function provableReceipts(receipts: readonly AgentReceipt[]): readonly ProvableReceipt[] {
  return receipts
    .filter((receipt): receipt is ProvableReceipt => whyNotProvable(receipt) === null)
    .toSorted((a, b) => a.nonce - b.nonce)
}

/** The last receipts that follow on each other, as whoever checks their proofs will demand. */
export function lastRun(provable: readonly ProvableReceipt[]): Range | undefined {
  let from = provable.at(-1)
  if (!from) return undefined
  const to = from.nonce
  for (const earlier of provable.toReversed().slice(1)) {
    if (breakIn([earlier, from])) break
    from = earlier
  }
  return { from: from.nonce, to }
}

export const receiptsIn = (
  provable: readonly ProvableReceipt[],
  { from, to }: Range,
): readonly ProvableReceipt[] => provable.filter(({ nonce }) => nonce >= from && nonce <= to)

/** The key of what is wrong with a typed range. */
export function rangeFault(
  provable: readonly ProvableReceipt[],
  range: Range,
): 'receipts.range.order' | 'receipts.range.gap' | undefined {
  const { from, to } = range
  if (!(from >= 1 && to >= from)) return 'receipts.range.order'
  return receiptsIn(provable, range).length === to - from + 1 ? undefined : 'receipts.range.gap'
}

/** Why nobody would accept proofs of these: two signers, or one was proposed before the decision on the one before it. */
export function breakIn(receipts: readonly ProvableReceipt[]): string | undefined {
  const claims = receipts.map(claimOf)
  const [first] = claims
  return first && claims.map((claim, at) => whyBroken(claim, first, claims[at - 1])).find(Boolean)
}
