import 'fake-indexeddb/auto'

import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import type { MonadStep } from '#privacy/confidential/contracts/sendMonadCalls.ts'

import { OlderBalances } from './OlderBalances.tsx'
import type { OlderBalance } from './readOverview.ts'

const owner = { account: { evmAddress: `0x${'11'.repeat(20)}` } } as ConfidentialOwner

test.each([
  ['all of it lies behind one that can’t be read, and that is given up', 0n, true, 5n, [7n]],
  ['nothing is given up', 3n, false, 3n, []],
])('an older balance comes out when %s', async (_, reach, gives, amount, skips) => {
  const prepareUpdate = vi.fn<(...asked: unknown[]) => unknown>(async () => ({ prove: async () => ({}) }))
  const balance = { total: 5n, reach, incoming: 5n, pendingCount: 2, unreadable: [{ index: 7n }] }
  const version = { version: 2, fee: '0.35%', afterFee: (sum: bigint) => sum, prepareUpdate }
  const action = { blocked: false, send: (step: MonadStep) => void step.call(() => undefined) }
  render(
    <OlderBalances
      {...({ owner, action } as unknown as Parameters<typeof OlderBalances>[0])}
      token={CONFIDENTIAL_TOKENS[0] as ConfidentialToken}
      older={[{ version, wrapper: '0x22', balance } as unknown as OlderBalance]}
    />,
  )
  if (gives) fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: 'Get all as USDC' }))
  await vi.waitFor(() => expect(prepareUpdate).toHaveBeenCalled())
  expect(prepareUpdate.mock.lastCall?.slice(2)).toMatchObject([{ withdraw: { amount } }, skips])
})
