import 'fake-indexeddb/auto'

import { act, cleanup, render } from '@testing-library/react'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { addPayment, endPayment } from '#chains/payments.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'
import { ruleOf } from '#orders/testing/testRules.ts'
import { ROOMS } from '#shell/wiring/rooms.ts'

import { WhatElseGoes } from './WhatElseGoes.tsx'

/** What NEAR Intents says of any order; nothing while nobody answers. */
let status: string | undefined
beforeEach(() => {
  indexedDB = new IDBFactory()
  status = undefined
  vi.stubGlobal('fetch', async (url: string) => {
    if (status && String(url).includes('/status?')) return Response.json({ status })
    throw new TypeError('offline')
  })
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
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

/** What stands there once everybody has spoken. */
async function told(): Promise<string[]> {
  const spoken = ROOMS.map((room) => room.goesWithWallet && vi.spyOn(room, 'goesWithWallet'))
  render(<WhatElseGoes />)
  await act(() => Promise.allSettled(spoken.map((room) => room?.mock.results.at(-1)?.value)))
  return [...document.querySelectorAll('.z-say')].map((note) => note.textContent ?? '')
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

const SWAP = {
  depositAddress: '0x1',
  depositTx: 'bb',
  status: 'PROCESSING',
  createdAt: 1,
  from: 'USDC',
  fromChain: 'Monad',
  to: 'MON',
  toChain: 'Monad',
  amount: '5',
  expected: '9',
  recipient: '',
}

test.each([
  ['PROCESSING', [/^A swap is paid and hasn’t ended/]],
  ['SUCCESS', []],
  [undefined, [/^A swap is paid and may have ended/]],
])('of a paid swap that the service calls %s', async (word, said) => {
  status = word
  await kvStore.set(`${nearKeys.intentsOrders}0x71`, [SWAP])
  expect(await told()).toEqual(said.map((text) => expect.stringMatching(text)))
})

test('a payment on its way, armed rules and an unsettled swap are named, on a locked wallet without their coins', async () => {
  await kvStore.set(`${ordersKeys.rules}:0x71`, [STOP])
  status = 'PROCESSING'
  await kvStore.set(`${nearKeys.intentsOrders}0x71`, [SWAP])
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
    { ...SWAP, status: 'SUCCESS' },
    { ...SWAP, status: 'PENDING_DEPOSIT', depositAddress: '0x2', depositTx: undefined },
  ])
  await addPayment(BITCOIN)
  await endPayment(BITCOIN.id, { is: 'done', at: Date.now() })
  expect(await told()).toEqual([])
})
