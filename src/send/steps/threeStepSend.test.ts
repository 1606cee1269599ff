import { expect, test } from 'vitest'

import type { Contact } from '#app/contacts/contact.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import {
  availableUsd,
  isDirectRecipient,
  isNearAccount,
  knownRecipients,
  meansFor,
  payingRow,
  type PrivateRecipient,
} from './threeStepSend.ts'

const EVM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const SOL = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'

const row = (chainId: string, symbol: string, ui: number) =>
  ({ chainId, token: { symbol }, ui }) as PortfolioRow
const CASH = [
  row('monad', 'USDC', 80),
  row('base', 'USDC', 30),
  row('ethereum', 'DAI', 500),
  row('solana', 'USDC', 60),
]

test.each([
  ['pays at home where it is enough', 'base', EVM, 20, 'base USDC'],
  ['pays in USDC on Monad where home is not enough', 'base', EVM, 50, 'monad USDC'],
  ['pays from wherever there is enough', 'base', EVM, 300, 'ethereum DAI'],
  ['names the largest where nothing is enough', 'base', 'Mira.ETH', 900, 'ethereum DAI'],
  ['pays a Solana address on Solana only', 'monad', SOL, 70, 'solana USDC'],
  ['pays a .sol name on Solana only', 'monad', 'mira.sol', 5, 'solana USDC'],
])('%s', (_, home, to, amount, expected) => {
  const paying = payingRow(CASH, to, amount, home)
  expect(`${paying?.chainId} ${paying?.token.symbol}`).toBe(expected)
})

const PRIVATE = {
  to: '@mira',
  privately: {
    recipient: {} as PrivateRecipient['recipient'],
    takes: ({ token }: PortfolioRow) => token.symbol !== 'DAI',
  },
}
test.each([
  ['an address where there are dollars', { to: EVM }, [row('base', 'DAI', 1)], 'dollars'],
  ['an address where there is only a coin', { to: SOL }, [row('solana', 'SOL', 1)], 'coins'],
  ['an address on another network than all money', { to: SOL }, [row('monad', 'MON', 1)], 'nothing'],
  ['somebody paid privately in MON', PRIVATE, [row('monad', 'MON', 1)], 'coins'],
  ['the same with money on another network', PRIVATE, [row('base', 'USDC', 1)], 'nothing'],
  ['the same with a coin that isn’t taken', PRIVATE, [row('monad', 'DAI', 1)], 'nothing'],
])('what pays %s', (_, who, rows, means) => {
  const cash = rows.filter(({ token }) => ['DAI', 'USDC'].includes(token.symbol))
  const portfolio = { rows, chainErrors: [] } as unknown as Portfolio
  expect(meansFor(who, cash, portfolio)).toBe(means)
})

test('networks that are still asked may have something', () => {
  expect(meansFor({ to: SOL }, [], undefined)).toBe('reading')
})

test.each([
  ['nothing speaks against home', {}, 20, 'monad'],
  ['they were paid on Base', { paid: ['base'] }, 20, 'base'],
  ['they were paid on both', { paid: ['base', 'monad'] }, 20, 'monad'],
  ['they were paid on Base, where there isn’t enough', { paid: ['base'] }, 50, 'monad'],
  [
    'they were paid on Base, where nothing pays the fee',
    { paid: ['base'], free: ['monad', 'ethereum'] },
    20,
    'monad',
  ],
  ['nothing pays the fee at home', { free: ['base'] }, 20, 'base'],
  ['nothing pays a fee anywhere', { free: [] }, 20, 'monad'],
  ['it may be lost at home', { lost: ['monad'] }, 20, 'ethereum'],
  ['it may be lost at home and on Ethereum', { lost: ['monad', 'ethereum'] }, 20, 'base'],
  ['it may be lost everywhere', { lost: ['monad', 'ethereum', 'base'] }, 20, 'monad'],
])(
  'where %s',
  (
    _,
    { paid = [], lost = [], free = ['monad', 'base', 'ethereum'] }: Record<string, string[]>,
    amount,
    on,
  ) => {
    const isIn = (list: string[]) => (one: PortfolioRow) => list.includes(one.chainId)
    const judge = { wasPaidOn: isIn(paid), isDoubtful: isIn(lost), canPayFee: isIn(free) }
    expect(payingRow(CASH, EVM, amount, 'monad', judge)?.chainId).toBe(on)
  },
)

test.each([
  [249.996, 249.99],
  [0.29, 0.29],
  [0.004, 0],
])('of %s dollar coins %s dollars can be sent', (ui, usd) => {
  expect(availableUsd({ ui })).toBe(usd)
})

test('nothing pays where no coin is on the right network', () => {
  expect(payingRow(CASH.slice(0, 3), SOL, 1, 'monad')).toBeUndefined()
})

test.each([
  [EVM, true],
  [SOL, true],
  ['Mira.ETH', true],
  ['pay.mira_1.sol', true],
  ['mira.near', true],
  ['Mira.near', false],
  ['0x71C7', false],
  ['', false],
])('%s can be paid: %s', (text, payable) => {
  expect(isDirectRecipient(text)).toBe(payable)
})

test('a NEAR account is told from a name', () => {
  expect(['mira.near', 'Mira.near', 'near'].map(isNearAccount)).toEqual([true, false, false])
})

test('contacts come first, then who was paid lately and has no place yet', () => {
  const contact = (label: string, address: string, kind: Contact['kind'] = 'evm') =>
    ({ label, address, kind }) as Contact
  const friends = Array.from({ length: 9 }, (_, at) => contact(`Friend ${at}`, `0x${`${at}`.repeat(40)}`))
  const known = knownRecipients(
    friends,
    // Neither Bitcoin nor Tron can be paid in dollars here.
    [
      'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4',
      'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8',
      EVM,
      `0x${'0'.repeat(40)}`,
      `0x${'8'.repeat(40)}`,
      SOL,
      `0x${'9'.repeat(40)}`,
    ],
  )
  expect(known.slice(0, 8).map(({ label }) => label)).toEqual(friends.slice(0, 8).map(({ label }) => label))
  expect(known.slice(8).map(({ label }) => label)).toEqual(['0x71C7…976F', 'Friend 8', '7EcDhS…FLtV'])
})
