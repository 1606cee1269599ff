import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { PayRequestTab } from './PayRequestTab.tsx'

afterEach(cleanup)

test.each([
  ['Thanks for the great dinner last night with you and your dear mom', true],
  ['zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo wrong', false],
])('a request for “%s” has a link: %s', (note, isMade) => {
  const account = { name: 'Ann', evmAddress: `0x${'1'.repeat(40)}` } as WalletAccount
  render(<PayRequestTab account={account} initial={{ amount: '5' }} />)
  fireEvent.change(screen.getByLabelText('What it’s for'), { target: { value: note } })
  expect(screen.queryByRole('button', { name: 'Share' }) !== null).toBe(isMade)
  expect(screen.queryByText(/Nobody who asks for it is a friend/) === null).toBe(isMade)
})
