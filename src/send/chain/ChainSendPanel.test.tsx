import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { readRecents } from '#send/recipient/recents.ts'

import type { ChainSendAdapter } from './chainSendAdapter.ts'
import { ChainSendPanel } from './ChainSendPanel.tsx'

afterEach(cleanup)

/** More digits than a number holds. */
const BALANCE = 1_234_567_890_123_456_789_012n

function open(changed: Partial<ChainSendAdapter<string>>, outcomes: Outcome[] = []) {
  const prepare = vi.fn<ChainSendAdapter<string>['prepare']>(async (to) => to)
  const adapter: ChainSendAdapter<string> = {
    symbol: 'ABC',
    network: 'Abc',
    displayDigits: 4,
    amountDecimals: 18,
    recipient: {
      label: 'To',
      placeholder: '',
      minLength: 4,
      validate: (text) => text.startsWith('abc'),
      invalidText: 'No such address.',
      rememberAs: (text) => text.toUpperCase(),
    },
    maxMode: 'fill',
    prepare,
    summary: (to) => ({ amountUi: 2, symbol: 'ABC', to, feeSymbol: 'ABC', feeLabel: 'Fee' }),
    execute: async () => outcomes.shift() ?? unsent('No outcome is left.'),
    explorerUrl: (hash) => `https://explorer.test/${hash}`,
    ...changed,
  }
  const account = { id: 'a', name: 'Mine', evmAddress: '0x1', cosmosAddresses: {} } as WalletAccount
  const given = { max: 1234.5679, maxRaw: BALANCE, initialTo: ' abc1 ', initialAmount: '2' }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ChainSendPanel adapter={adapter} account={account} onClose={() => undefined} {...given} />
    </QueryClientProvider>,
  )
  return prepare
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

test.each([
  ['To', 'xyz', false, false],
  ['To', 'xyzw', false, true],
  ['Amount in ABC', '0', false, false],
  ['Amount in ABC', '1234.567890123456789012', true, false],
  ['Amount in ABC', '1234.567890123456789013', false, false],
])('with %s "%s" it can be reviewed: %s', (label, value, canReview, isMarked) => {
  open({})
  fireEvent.change(screen.getByLabelText(label), { target: { value } })
  expect(button('Review').disabled).toBe(!canReview)
  expect(screen.queryByText('No such address.') !== null).toBe(isMarked)
})

test.each([
  [{ reserveRaw: 10n ** 18n }, '1233.567890123456789012', false],
  [{ maxMode: 'whole-balance' }, '1234.567890123456789012', true],
] as const)('Max number %# keeps every digit', async (changed, amount, sendMax) => {
  const prepare = open(changed)
  fireEvent.click(button('Max'))
  fireEvent.click(button('Review'))
  await screen.findByText('Check and send')
  expect(prepare.mock.calls).toEqual([['abc1', amount, sendMax, '']])
})

test('a recipient is remembered only once a payment has gone through', async () => {
  open({}, [unsent(new UserError('The node said no.')), { is: 'done', hash: 'f00d' }])
  fireEvent.click(button('Review'))
  await confirmReview('Send 2 ABC')
  await screen.findByText('The node said no.')
  expect(readRecents()).toEqual([])

  fireEvent.click(button('Try again'))
  await confirmReview('Send 2 ABC')
  await screen.findByText('Sent 2 ABC')
  expect(readRecents()).toEqual(['ABC1'])
})
