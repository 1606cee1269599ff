/*
 * Checks which run of receipts is offered for proving and which faults a chosen range gives.
 * `chain` builds receipts numbered from 1 that link by hash, with flaws on request: another
 * signer, a link made too early or a lacking signature. The tests pass them through
 * `provableReceipts` and then look at the ranges by number.
 */
import { expect, test } from 'vitest'

import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { receiptHash } from '#receipts/core/receiptHash.ts'

import { breakIn, lastRun, provableReceipts, rangeFault, receiptsIn } from './provableRuns.ts'

const [mira, noah] = ['1', '2'].map((digit) => `0x${digit.repeat(40)}`) as [string, string]

/** Each is proposed once the one before it is decided, unless `early`. */
function chain(...parts: readonly { by?: string; early?: true; unsigned?: true }[]): AgentReceipt[] {
  const receipts: AgentReceipt[] = []
  for (const { by = mira, early, unsigned } of parts) {
    const last = receipts.at(-1)
    // An early receipt links to the hash of its predecessor as still undecided, which differs from
    // the hash of the declined one in the list.
    const seen = last && early ? { ...last, decision: { status: 'proposed' } as const } : last
    receipts.push({
      v: 1,
      id: `r${receipts.length}`,
      proposedAt: 1,
      nonce: receipts.length + 1,
      prev: seen ? receiptHash(seen) : null,
      agent: {
        provider: 'local',
        model: 'm',
        manualHash: '0x01',
        permissions: { maxTradeUsd: null, disabledTools: [], privacyEnabled: true },
      },
      action: { tool: 'send', args: {} },
      decision: { status: 'declined', decidedAt: 2 },
      ...(!unsigned && { signer: { scheme: 'eip191', address: by, signature: '0x', signedAt: 3 } }),
    })
  }
  return receipts
}

test.each([
  ['all that follow on each other', chain({}, {}, {}), [1, 3]],
  ['from where another account signed', chain({ by: noah }, {}, {}), [2, 3]],
  ['from one that was proposed too early', chain({}, {}, { early: true }, {}), [3, 4]],
  ['from behind one without a signature', chain({}, { unsigned: true }, {}), [3, 3]],
])('what is proven unless somebody chooses: %s', (_, receipts, [from, to]) => {
  // The receipts go in newest first, so the result also rests on `provableReceipts` sorting them
  // by nonce.
  expect(lastRun(provableReceipts(receipts.toReversed()))).toEqual({ from, to })
})

test('a range that no proof could show says so before it is proven', () => {
  // Number 4 has no signature and is filtered out, which leaves 1, 2, 3 and 5.
  const provable = provableReceipts(chain({ by: noah }, {}, { early: true }, { unsigned: true }, {}))
  const breakBetween = (from: number, to: number) => breakIn(receiptsIn(provable, { from, to }))
  expect(breakBetween(1, 2)).toContain('different account')
  expect(breakBetween(2, 3)).toContain('does not link')
  // Receipt 3 links badly to 2, but a range that starts at 3 has no earlier receipt to compare it
  // with.
  expect(breakBetween(3, 3)).toBeUndefined()
  // From 3 to 5 there should be three receipts, and just 3 and 5 are found.
  expect(rangeFault(provable, { from: 3, to: 5 })).toBe('receipts.range.gap')
  expect(rangeFault(provable, { from: 3, to: 2 })).toBe('receipts.range.order')
})
