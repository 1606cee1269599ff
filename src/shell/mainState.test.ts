import { expect, test } from 'vitest'

import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { linkIn, openSendRequest } from './arrivals.ts'
import { MAIN_START, mainStep, type MainEvent } from './mainState.ts'
import { openProposal } from './proposals.ts'

const row = (chainId: string, symbol: string, ui = 1) =>
  ({ chainId, ui, token: { chainId, symbol, address: 'native', decimals: 6 } }) as PortfolioRow

test('a closed screen keeps what it was given until it has left, and the next one gets nothing of it', () => {
  const after = (...events: MainEvent[]) => events.reduce(mainStep, MAIN_START)
  const sending: MainEvent = { is: 'opened', view: 'send', handed: { prefill: { to: 'mira.eth' } } }
  const closing = after(sending, { is: 'closed' })
  expect(closing).toMatchObject({ view: 'none', shown: 'send', handed: { prefill: { to: 'mira.eth' } } })
  expect(mainStep(closing, { is: 'left' })).toMatchObject({ shown: 'none', handed: {} })
  const next = mainStep(closing, { is: 'opened', view: 'receive' })
  expect(next).toMatchObject({ shown: 'receive', handed: {} })
  // The time of the first one runs out while the second is open.
  expect(mainStep(next, { is: 'left' })).toBe(next)
})

const EVM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const SOLANA = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'

test.each([
  ['usdc', EVM, 'base'],
  ['USDC', ` ${SOLANA} `, 'solana'],
  ['USDC', 'mira.sol', 'solana'],
  ['USDC', 'mira.eth', 'base'],
  ['USDC', undefined, 'base'],
  // The only place where it is held, so that the form can say what is wrong.
  ['SOL', EVM, 'solana'],
  ['MON', EVM, undefined],
  [undefined, EVM, undefined],
])('sending %s to %s starts with the one on %s', (token, to, chainId) => {
  const rows = [row('monad', 'USDC', 0), row('base', 'USDC'), row('solana', 'USDC'), row('solana', 'SOL')]
  const action = { tool: 'send', token, to, amount: '5' }
  const opened = openProposal(action, { rows } as unknown as Portfolio)
  expect(opened?.handed?.row?.chainId).toBe(chainId)
  expect(opened?.handed?.prefill).toEqual({ amount: '5', ...(to && { to: to.trim() }) })
})

test('a tool without a screen opens nothing', () => {
  for (const tool of ['fly', 'constructor']) expect(openProposal({ tool }, undefined)).toBeUndefined()
})

test('a link in the address opens its screen once, and only when there is one', () => {
  const read = (path: string, has = true) => linkIn(new URL(path, 'https://zelvar.example'), () => has)
  const uri = 'wc:7f@2?relay-protocol=irn&symKey=1'
  expect(read(`/wc/?a=1&uri=${encodeURIComponent(uri)}#top`)).toEqual({
    opened: { is: 'opened', view: 'connect', handed: { uri } },
    address: '/?a=1#top',
  })
  expect(read('/?open=loop&a=1')?.address).toBe('/?a=1')
  expect(read('/?wc=https://example.com&open=send')).toBeUndefined()
  expect(read('/?open=loop', false)).toBeUndefined()
})

test('a screen that asks for the send screen names the token by its contract', () => {
  const rows = [row('base', 'ETH'), row('monad', 'MON')]
  const opened = openSendRequest({ to: EVM }, { rows } as unknown as Portfolio)
  expect(opened.handed).toEqual({ row: rows[1], prefill: { to: EVM } })
  expect(openSendRequest({ token: EVM }, { rows } as unknown as Portfolio).handed).toEqual({ prefill: {} })
})
