import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { openSendRequest, takeLinks } from './arrivals.ts'
import { MAIN_START, mainStep, type MainEvent } from './mainState.ts'
import { openProposal } from './proposals.ts'

const row = (chainId: string, symbol: string, ui = 1) =>
  ({ chainId, ui, token: { chainId, symbol, address: 'native', decimals: 6 } }) as PortfolioRow

test('a closed screen keeps what it was given until it has left, and the next one gets nothing of it', () => {
  const after = (...events: MainEvent[]) => events.reduce(mainStep, MAIN_START)
  const sending: MainEvent = { is: 'opened', view: 'send', args: { initialTo: 'mira.eth' } }
  const closing = after(sending, { is: 'closed' })
  expect(closing).toMatchObject({ view: 'none', shown: 'send', args: { initialTo: 'mira.eth' } })
  expect(mainStep(closing, { is: 'left' })).toMatchObject({ shown: 'none', args: {} })
  const next = mainStep(closing, { is: 'opened', view: 'receive' })
  expect(next).toMatchObject({ shown: 'receive', args: {} })
  // The time of the first one runs out while the second is open.
  expect(mainStep(next, { is: 'left' })).toBe(next)
})

const EVM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const account = { nearAddress: 'cd'.repeat(32) } as WalletAccount
const SOLANA = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'

test.each([
  ['usdc', EVM, 'base', '5'],
  ['USDC', ` ${SOLANA} `, 'solana', '5'],
  ['USDC', 'mira.sol', 'solana', '5'],
  ['USDC', 'mira.eth', 'base', '5'],
  ['USDC', undefined, 'base', '5'],
  // The only place where it is held, so that the form can say what is wrong.
  ['SOL', EVM, 'solana', '5'],
  // An amount of a coin that isn't held must not end up beside another coin.
  ['MON', EVM, undefined, undefined],
  [undefined, EVM, undefined, '5'],
])('sending %s to %s starts with the one on %s, with the amount %s', (token, to, chainId, initialAmount) => {
  const rows = [row('monad', 'USDC', 0), row('base', 'USDC'), row('solana', 'USDC'), row('solana', 'SOL')]
  const action = { tool: 'send', token, to, amount: '5' }
  const opened = openProposal(action, { rows } as unknown as Portfolio, account)
  expect(opened?.args).toEqual({
    initial: rows.find((one) => one.chainId === chainId && one.token.symbol === token?.toUpperCase()),
    initialTo: to?.trim(),
    initialAmount,
  })
})

test.each([
  [{ to: ' Mira.NEAR ' }, { initialTo: 'mira.near', initialAmount: '5' }],
  [{ to: 'AB'.repeat(32) }, { initialTo: 'ab'.repeat(32), initialAmount: '5' }],
  [{ token: ' near' }, { initialAmount: '5' }],
  [{ to: 'mira.near', token: 'USDC' }, { initialTo: 'mira.near' }],
])('sending %j opens the NEAR sheet, for an account that has NEAR', (given, args) => {
  const action = { tool: 'send', amount: '5', ...given }
  expect(openProposal(action, undefined, account)).toEqual({ view: 'nearsend', args })
  expect(openProposal(action, undefined, { ...account, nearAddress: '' })?.view).toBe('send')
})

test.each([
  [
    { tool: 'intents_swap', from_chain: 'base', to_chain: 'sol' },
    'intents',
    { fromChain: 'base', toChain: 'sol' },
  ],
  [{ tool: 'near_swap', to: 'USDC' }, 'nearswap', { to: 'USDC' }],
  [{ tool: 'near_stake', validator: 'a.poolv1.near' }, 'nearstake', { mode: 'validator', side: 'stake' }],
  [{ tool: 'near_stake', validator: 'a.poolv1.near', method: 'liquid' }, 'nearstake', { mode: 'liquid' }],
  [
    { tool: 'near_stake', action: 'unstake', instant: 'delayed' },
    'nearstake',
    { side: 'unstake', instant: false },
  ],
])('%j opens %s with %j', (action, view, initial) => {
  expect(openProposal(action, undefined, account)).toMatchObject({ view, args: { initial } })
})

test.each([
  [{ action: 'withdraw' }, 'lend', 'supply'],
  [{ action: 'repay', protocol: 'aave' }, 'lend', 'borrow'],
  [{ action: 'borrow', protocol: 'euler' }, 'lend2', 'euler'],
  [{ action: 'supply', protocol: 'curvance' }, 'lend2', 'curvance'],
])('lending %j opens %s at %s', (given, view, initialTab) => {
  expect(openProposal({ tool: 'lend', ...given }, undefined, account)).toMatchObject({
    view,
    args: { initialTab },
  })
})

test('a tool without a screen opens nothing', () => {
  for (const tool of ['fly', 'constructor'])
    expect(openProposal({ tool }, undefined, account)).toBeUndefined()
})

const URI = 'wc:7f@2?relay-protocol=irn&symKey=1'

test.each([
  [
    `/wc/?a=1&uri=${encodeURIComponent(URI)}#top`,
    '/?a=1#top',
    { view: 'connect', args: { initialUri: URI } },
  ],
  ['/?open=loop&a=1', '/?a=1', { view: 'loop', tab: 'wallet' }],
  ['/?wc=https://example.com&open=send', '/?wc=https://example.com&open=send', undefined],
])('the link in %s opens its panel and leaves %s', async (path, rest, arrival) => {
  const address = new URL(path, 'https://zelvar.example')
  expect(await takeLinks(address)).toEqual(arrival)
  expect(address.href).toBe(`https://zelvar.example${rest}`)
})

test('a screen that asks for the send screen names the token by its contract', () => {
  const rows = [row('base', 'ETH'), row('monad', 'MON')]
  const opened = openSendRequest({ to: EVM }, { rows } as unknown as Portfolio)
  expect(opened.args).toEqual({ initial: rows[1], initialTo: EVM })
  expect(openSendRequest({ token: EVM }, { rows } as unknown as Portfolio).args).toEqual({})
})
