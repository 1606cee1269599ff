import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { whyNotProvable } from '#receipts/proofs/receiptWitness.ts'

export interface Range {
  readonly from: number
  readonly to: number
}

/** By nonce. */
export function provableReceipts(receipts: readonly AgentReceipt[]): readonly AgentReceipt[] {
  return receipts
    .filter((receipt) => whyNotProvable(receipt) === null)
    .toSorted((a, b) => nonceOf(a) - nonceOf(b))
}

/** The last receipts whose nonces follow on each other. */
export function lastRun(provable: readonly AgentReceipt[]): Range | undefined {
  const nonces = provable.map(nonceOf)
  const to = nonces.at(-1)
  if (to === undefined) return undefined
  let from = to
  while (nonces.includes(from - 1)) from -= 1
  return { from, to }
}

export const receiptsIn = (provable: readonly AgentReceipt[], { from, to }: Range): readonly AgentReceipt[] =>
  provable.filter((receipt) => nonceOf(receipt) >= from && nonceOf(receipt) <= to)

/** The key of what is wrong with a typed range. */
export function rangeFault(
  provable: readonly AgentReceipt[],
  range: Range,
): 'receipts.range.order' | 'receipts.range.gap' | undefined {
  const { from, to } = range
  if (!(from >= 1 && to >= from)) return 'receipts.range.order'
  return receiptsIn(provable, range).length === to - from + 1 ? undefined : 'receipts.range.gap'
}

const nonceOf = ({ nonce = 0 }: AgentReceipt) => nonce
