import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { openProposal } from '#shell/proposals.ts'
import { CHOG, portfolioOf, rowOf } from '#orders/testing/testRules.ts'

import { tokenAddress } from '#world/evm/tokens.ts'

import { sellExactly } from './exactTrades.ts'
import { holdingNamed, holdingOf } from './holdingOf.ts'

const account = {} as WalletAccount
const lookalike = rowOf({ ...CHOG, token: `0x${'1'.repeat(40)}` }, 9)
const namedNative = rowOf({ ...CHOG, chainId: 'base', token: `0x${'2'.repeat(40)}`, symbol: 'NATIVE' }, 9)
const [onBase, onMonad] = [rowOf({ ...CHOG, chainId: 'base' }, 7), rowOf(CHOG, 3)]
const mon = rowOf({ ...CHOG, token: 'native', symbol: 'MON' }, 10)
const WMON = { ...CHOG, token: tokenAddress('monad', 'WMON'), symbol: 'WMON' }
const wmon = rowOf(WMON, 800)
const rows = [lookalike, namedNative, onBase, onMonad, mon, wmon]

test.each([
  [
    { token: CHOG.token.toLowerCase(), chain: 'monad', amount: '3' },
    { view: 'sell', args: { initial: onMonad, initialAmount: '3' } },
  ],
  [
    { token: 'chog', chain: 'base', amount: '2' },
    { view: 'sell', args: { initial: onBase, initialAmount: '2' } },
  ],
  [
    { token: 'native', chain: 'monad', amount: '9.75' },
    { view: 'swap', args: { initial: mon, initialAmount: '9.75', initialTo: 'USDC' } },
  ],
  [
    { token: 'native', chain: 'base', amount: '1' },
    { view: 'orders', args: {} },
  ],
  [
    { token: 'CHOG', address: CHOG.token, chain: 'monad', amount: '2' },
    { view: 'sell', args: { initial: onMonad, initialAmount: '2' } },
  ],
  [
    { token: WMON.token, chain: 'monad', amount: '800' },
    { view: 'swap', args: { initial: wmon, initialAmount: '800', initialTo: 'USDC' } },
  ],
  [{ token: 'CHOG' }, undefined],
  [{ token: `0x${'7'.repeat(40)}` }, undefined],
])('the sale %j opens on its own token or on none', (action, destination) => {
  expect(sellExactly({ tool: 'sell', ...action }, rows, account)).toEqual(destination)
})

test.each([
  [{ tool: 'sell', token: CHOG.token, chain: 'monad' }, '3'],
  [{ tool: 'sell', token: 'wmon' }, '800'],
  [{ tool: 'swap', from: 'MON', to: 'USDC' }, '9.75'],
  [{ tool: 'send', token: 'WMON', to: CHOG.token }, '800'],
])('all of what %j names is filled in as %s', (action, initialAmount) => {
  for (const amount of ['all', 'Max'])
    expect(openProposal({ ...action, amount }, portfolioOf(rows), account)?.args).toMatchObject({
      initialAmount,
    })
})

test('a proposal’s symbol means the coin, not a copy of it on a network that is listed earlier', () => {
  const copy = rowOf({ ...WMON, chainId: 'ethereum', token: `0x${'3'.repeat(40)}` }, 1_000_000)
  expect([holdingOf([copy, wmon], 'wmon'), holdingOf([copy], 'WMON')]).toEqual([wmon, copy])
  expect([holdingNamed(rows, 'native'), holdingNamed(rows, 'native', 'monad')]).toEqual([undefined, mon])
})

test.each([
  [{ amount: '20' }, 'MON'],
  [{ amount: '20', pay: 'CHOG' }, 'CHOG'],
  [{}, undefined],
])('a purchase of %j is paid in %s', (terms, initialPay) => {
  const action = { tool: 'buy_by_address', token: CHOG.token, ...terms }
  expect(openProposal(action, portfolioOf(rows), account)?.args).toMatchObject({ initialPay })
})
