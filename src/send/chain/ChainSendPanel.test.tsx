import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { addPayment, forgetPaymentsOf, readPayments } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { announceBroadcast, type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { readRecents } from '#send/recipient/recents.ts'

import type { ChainSendAdapter } from './chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from './ChainSendPanel.tsx'

afterEach(async () => {
  cleanup()
  await forgetPaymentsOf('a')
})

/** More digits than a number holds. */
const BALANCE = 1_234_567_890_123_456_789_012n

function open(
  changed: Partial<ChainSendAdapter<string>>,
  outcomes: Outcome[] = [],
  { queries = new QueryClient(), ...props }: Partial<ChainSendProps> & { queries?: QueryClient } = {},
) {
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
    summary: (to) => ({ amountUi: 2, symbol: 'ABC', to, feeUi: 0.1, feeSymbol: 'ABC', feeLabel: 'Fee' }),
    execute: async () => outcomes.shift() ?? unsent('No outcome is left.'),
    ...changed,
  }
  const account = { id: 'a', name: 'Mine', evmAddress: '0x1', cosmosAddresses: {} } as WalletAccount
  const given = { max: 1234.5679, maxRaw: BALANCE, initialTo: ' abc1 ', initialAmount: '2' }
  render(
    <QueryClientProvider client={queries}>
      <ChainSendPanel adapter={adapter} account={account} onClose={() => undefined} {...given} {...props} />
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
  await waitFor(() => expect(readRecents()).toEqual(['ABC1']))
})

test("a token isn't sent to its own contract", () => {
  const prepare = open({ token: 'abcToken' }, [], { initialTo: 'abcToken' })
  screen.getByText(/address of a coin, not of anybody/)
  expect(button('Review').disabled).toBe(true)
  expect(prepare).not.toHaveBeenCalled()
})

test.each([
  ['aptos', 1],
  ['tron', 0],
])('a newcomer’s address on Aptos may be one on Sui, and the form says so: on %s', (network, times) => {
  open({ network })
  expect(screen.queryAllByText(/Sui, Aptos and Starknet look the same/)).toHaveLength(times)
})

test.each([
  [0.9, false],
  [1.1, true],
])('a fee of %d for a payment of 2 is questioned: %s', async (feeUi, isQuestioned) => {
  open({ summary: (to) => ({ amountUi: 2, symbol: 'ABC', to, feeUi, feeSymbol: 'ABC', feeLabel: 'Fee' }) })
  fireEvent.click(button('Review'))
  await screen.findByText('Check and send')
  expect(screen.queryByText('The fee can be more than half of the payment.') !== null).toBe(isQuestioned)
})

test('the review says what it is worth and who pays, and asks about newcomers only where they can be known', async () => {
  const queries = new QueryClient()
  queries.setQueryData(['external-balances', 'a'], [{ symbol: 'ABC', amount: 4, usd: 12 }])
  const newcomer = /^First transfer to this address/
  open({}, [], { queries })
  fireEvent.click(button('Review'))
  await screen.findByText('Worth $6.00, on Abc')
  screen.getByText(/^Mine/)
  screen.getByText(newcomer)
  cleanup()
  open({}, [], ORDER)
  await screen.findByText('Check and send')
  expect(screen.queryByText(newcomer)).toBeNull()
})

const UNSURE = {
  is: 'unsure',
  hash: 'f00d',
  pending: false,
  error: new Error('No answer.'),
  checkStatus: async () => undefined,
} satisfies Outcome

test('where blocks are slow, it ends as on its way, and can be closed without a question', async () => {
  const onClose = vi.fn<() => void>()
  localStorage.clear()
  open({}, [{ ...UNSURE, pending: true, onItsWay: true }], { onClose })
  fireEvent.click(button('Review'))
  await confirmReview('Send 2 ABC')
  await screen.findByText('On its way')
  // It may still fail.
  expect(readRecents()).toEqual([])
  fireEvent.click(button('Done'))
  expect(onClose).toHaveBeenCalledOnce()
})

const ORDER: Partial<ChainSendProps> = { payThrough: (send, onProgress) => send(onProgress) }

test("an order's deposit that reaches into the reserve gets no review", async () => {
  const prepare = open({ reserveRaw: BALANCE - 10n ** 18n }, [], ORDER)
  await screen.findByText('You can send up to 1 ABC.')
  expect(prepare).not.toHaveBeenCalled()
})

test("an order's deposit says what it brings, and nothing about a memo that the order doesn't have", async () => {
  const gets = { network: 'monad', symbol: 'MON', amount: 80.25 }
  open({ memo: 'xrp', memoOf: () => '' }, [{ is: 'done', hash: 'beef' }], { ...ORDER, gets })
  await screen.findByText('80.25 MON')
  await confirmReview('Send 2 ABC')
  expect(await screen.findByText('Sent 2 ABC')).toBeTruthy()
})

/** Announces its broadcast as the pipelines do. `sent` counts what left. */
function paying(outcome: Outcome | Promise<Outcome>, hash = 'f00d') {
  const sent = vi.fn<() => Promise<Outcome>>(async () => outcome)
  const execute = (_: string, onProgress: OnProgress) =>
    announceBroadcast(onProgress, hash).then(sent, unsent)
  return { sent, execute }
}

async function payAndLeave(outcome: Outcome | Promise<Outcome>, shown?: string) {
  const { sent, execute } = paying(outcome)
  open({ execute })
  fireEvent.click(button('Review'))
  await confirmReview('Send 2 ABC')
  await vi.waitFor(() => expect(sent).toHaveBeenCalled())
  if (shown) await screen.findByText(shown)
  cleanup()
}

test.each([
  ['unsure', UNSURE, 'It may have arrived'],
  ['on its way', new Promise<Outcome>(() => undefined), undefined],
])('a payment that was left while %s is repeated only knowingly', async (_, outcome, shown) => {
  await payAndLeave(outcome, shown)
  open(paying({ is: 'done', hash: 'beef' }, 'beef'))
  fireEvent.click(button('Review'))
  const tick = await screen.findByRole('checkbox')
  expect(screen.getByTitle('f00d')).toBeTruthy()
  expect(button('Send 2 ABC').disabled).toBe(true)
  fireEvent.click(tick)
  await confirmReview('Send 2 ABC')
  await screen.findByText('Sent 2 ABC')
  expect((await readPayments()).map(({ hash, end }) => [hash, end?.is])).toEqual([
    ['beef', 'done'],
    ['f00d', undefined],
  ])
  cleanup()

  // Nobody may ever learn what became of the first, and the question was answered.
  open(paying({ is: 'done', hash: 'cafe' }, 'cafe'))
  fireEvent.click(button('Review'))
  await confirmReview('Send 2 ABC')
  await screen.findByText('Sent 2 ABC')
})

test('a review that was open before another tab paid the same sends nothing', async () => {
  const { sent, execute } = paying(UNSURE)
  open({ execute })
  fireEvent.click(button('Review'))
  await screen.findByText('Check and send')
  await addPayment({
    id: 'other tab',
    at: Date.now(),
    network: 'Abc',
    accountId: 'a',
    payer: 'a',
    to: 'abc1',
    coin: { address: 'native', symbol: 'ABC' },
    amount: 2,
    hash: 'beef',
  })
  await confirmReview('Send 2 ABC')
  await screen.findByText(/was started elsewhere/)
  expect(sent).not.toHaveBeenCalled()
})

test('another payment is not held up: to somebody else, or on another network', async () => {
  await payAndLeave(UNSURE)
  for (const [changed, to] of [
    [{ network: 'Other' }, 'abc1'],
    [{}, 'abc2'],
  ] as const) {
    open({ ...paying({ is: 'done', hash: to }), ...changed }, [], { initialTo: to })
    fireEvent.click(button('Review'))
    await confirmReview('Send 2 ABC')
    expect(await screen.findByText('Sent 2 ABC')).toBeTruthy()
    cleanup()
  }
})
