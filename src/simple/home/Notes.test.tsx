import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import type { SimpleBridge } from '#simple/bridge.ts'

import { Notes } from './Notes.tsx'

afterEach(cleanup)

const token = { symbol: 'USDC', address: '0x1', decimals: 6 }
const bridge = {
  has: () => true,
  canPropose: () => true,
  portfolio: {
    rows: [{ chainId: 'monad', chainName: 'Monad', token, raw: 5_000_000_000n, usd: 5000 }],
    totalUsd: 5000,
    chainErrors: [],
  },
} as unknown as SimpleBridge

test.each([
  [false, 1],
  [true, 0],
])('with amounts hidden: %s, advice about them names %i', async (hidden, named) => {
  render(<Notes bridge={bridge} quiet={false} hidden={hidden} go={() => undefined} />)
  await screen.findByText('Your dollars could earn')
  expect(screen.queryAllByText(/\$5,000/)).toHaveLength(named)
})
