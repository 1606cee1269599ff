import 'fake-indexeddb/auto'

import { cleanup, render, screen } from '@testing-library/react'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { addPayment, endPayment } from '#chains/payments.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'
import { ruleOf } from '#orders/testing/testRules.ts'

import { WhatElseGoes } from './WhatElseGoes.tsx'

beforeEach(() => {
  indexedDB = new IDBFactory()
})
afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

const open = (...held: string[]) =>
  useWalletStore.setState({
    accounts: held.map((one) => {
      const [kind, walletId] = one.split(' ')
      return { kind, walletId } as WalletAccount
    }),
  })
const STOP = ruleOf({ kind: 'stop', trigger: 1, fraction: 1 })
const BITCOIN = {
  id: 'bitcoin:aa',
  hash: 'aa',
  at: Date.now(),
  network: 'bitcoin',
  accountId: 'hd:w1:0',
  payer: 'hd:w1:0',
  to: 'bc1qmira00000000000000000000000000000000',
  coin: { address: 'native', symbol: 'BTC' },
  amount: 0.01,
}

/** What stands there once everybody has spoken: passwords are always kept here. */
async function told(): Promise<string[]> {
  await kvStore.set(appKeys.kovraProfile, 'profile')
  render(<WhatElseGoes />)
  await screen.findByText(/^Your Kovra passwords/)
  return [...document.querySelectorAll('.z-say')]
    .map((note) => note.textContent ?? '')
    .filter((text) => !text.startsWith('Your Kovra'))
}

test.each([
  ['two accounts of one phrase', ['hd w1', 'hd w1'], []],
  ['two phrases', ['hd w1', 'hd w2'], [/^This device has 2 recovery phrases/]],
  ['a phrase and a key', ['hd w1', 'evm imported'], [/^Accounts from a private key aren’t in the phrase/]],
])('of a wallet with %s, one phrase doesn’t bring back all', async (_, held, said) => {
  open(...held)
  expect(await told()).toEqual(said.map((text) => expect.stringMatching(text)))
})

test.each([
  ['claimed', 0],
  ['open', 1],
])('a pay link that is %s is told of %i times', async (status, times) => {
  await kvStore.set(`${sendKeys.payLinks}0x71`, [{ claimKey: '0x01', status }])
  expect(await told()).toHaveLength(times)
})

test('a payment on its way, armed rules and an unsettled swap are named, on a locked wallet without their coins', async () => {
  await kvStore.set(`${ordersKeys.rules}:0x71`, [STOP])
  await kvStore.set(`${nearKeys.intentsOrders}0x71`, [{ status: 'PROCESSING', depositTx: 'bb' }])
  await kvStore.set(`${appKeys.accountStore}a:threads`, 'sealed')
  await addPayment(BITCOIN)
  open('hd w1')
  expect(await told()).toEqual([
    expect.stringMatching(/^A swap is paid and hasn’t ended/),
    expect.stringMatching(/end with the wallet: \w+\./),
    expect.stringMatching(/^Still on its way: 0.01 BTC \(bc1qmi.*\)/),
    expect.stringMatching(/^Contacts and messages/),
  ])
  cleanup()
  open()
  expect((await told()).join()).not.toMatch(/BTC|wallet:/)
})

test('what has ended is not told of, nor the notes that the wallet keeps for itself', async () => {
  await kvStore.set(`${appKeys.accountStore}a:addresses`, 'sealed')
  await kvStore.set(`${ordersKeys.rules}:0x71`, [{ ...STOP, state: { is: 'cancelled' } }])
  await kvStore.set(`${nearKeys.intentsOrders}0x71`, [
    { status: 'SUCCESS', depositTx: 'bb' },
    { status: 'PENDING_DEPOSIT' },
  ])
  await addPayment(BITCOIN)
  await endPayment(BITCOIN.id, { is: 'done', at: Date.now() })
  expect(await told()).toEqual([])
})
