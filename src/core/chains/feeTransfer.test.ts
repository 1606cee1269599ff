import { expect, test } from 'vitest'

import { FEE_RECIPIENT_EVM } from './fees.ts'
import { checkFeeTransfer, type FeeTransfer } from './feeTransfer.ts'

const good: FeeTransfer = {
  token: '0xAAA',
  amount: 4000n,
  recipient: FEE_RECIPIENT_EVM.toLowerCase(),
  side: 'input',
  basisRaw: 1_000_000n,
  bps: 40,
}

test.each<[Partial<FeeTransfer>, string | undefined]>([
  [{}, undefined],
  [{ recipient: '0xBBB' }, "fee recipient 0xBBB is not ZELVAR's fee wallet"],
  [{ bps: 41 }, 'fee rate 41 bps is outside 1–40'],
  [{ bps: 0 }, 'fee rate 0 bps is outside 1–40'],
  [{ bps: 39.5 }, 'fee rate 39.5 bps is outside 1–40'],
  [{ amount: 0n }, 'fee amount is not positive'],
  [{ amount: 4001n }, 'fee is larger than its rate allows'],
  [{ basisRaw: 1_000_001n }, 'fee is based on a different amount than the one being swapped'],
  [{ token: '0xCCC' }, 'fee is in a different token than the one being swapped'],
  [{ token: '0xCCC', side: 'output' }, undefined],
])('%o', (change, reason) => {
  const context = { inputToken: '0xaaa', inputAmountRaw: 1_000_000n }
  expect(checkFeeTransfer({ ...good, ...change }, context)).toBe(reason)
})
