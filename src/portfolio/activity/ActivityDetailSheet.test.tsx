import 'fake-indexeddb/auto'

import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { ActivityDetailSheet } from './ActivityDetailSheet.tsx'
import type { ActivityRow } from './activityRow.ts'

test.each([
  ['somebody who paid privately', 'Received privately', false, 1],
  ['a vault that gave something back', 'Withdrawal', true, 0],
])('the address of %s is offered for the next payment: %#', (_, title, isGivenBack, offers) => {
  const row = {
    key: 'a',
    kind: 'received',
    status: 'confirmed',
    title,
    isGivenBack,
    amountUi: 400,
    symbol: 'MON',
    counterparty: '0x0c65A0BC65a5D819235B71F554D210D3F80E0852',
    timestamp: 0,
    usdAtTime: null,
    feeUi: null,
  } as ActivityRow
  render(<ActivityDetailSheet row={row} name={undefined} isLookalike={false} onClose={() => undefined} />)
  expect(screen.getByText('From')).toBeTruthy()
  expect(screen.queryAllByRole('button', { name: 'Copy the address' })).toHaveLength(offers)
})
