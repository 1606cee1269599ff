import 'fake-indexeddb/auto'

import { afterEach, expect, test, vi } from 'vitest'

import { feeShortOn } from '#app/i18n/FeeShort.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { withDepositFee } from '#intents/depositFee.ts'

import { rowPayer } from './walletPayer.ts'

afterEach(() => void vi.unstubAllGlobals())

const BASE_USDC = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
const SOLANA_USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const MONAD_USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'

async function paying(chainId: string, symbol: string, address = 'native') {
  const { world, payer } = await phraseWallet({ with: ['sponsor'] })
  vi.stubGlobal('fetch', world.fetch)
  const from = payer.account.evmAddress
  await world.fund(chainId, from, '50')
  if (address !== 'native') await world.fund(chainId, from, '50', symbol)
  const token = { address, symbol, decimals: address === 'native' ? 18 : 6 }
  const pay = rowPayer({ chainId, chainName: chainId, token, raw: 0n, ui: 50, usd: null })
  const deposit = { ...payer, depositAddress: someone(), amount: '2' }
  return { world, pay, deposit }
}

test.each([
  ['ethereum', 'ETH', undefined, 21_000n],
  ['base', 'USDC', BASE_USDC, 30_000n],
])('a deposit from %s of 2 %s costs no more than was shown', async (chainId, symbol, address, leastGas) => {
  const { world, pay, deposit } = await paying(chainId, symbol, address)
  const fee = await pay.feeOf(deposit)
  expect(fee.about).toBeGreaterThan(leastGas * 10n ** 9n)
  // 0.0005 coins for each unit of gas
  const dear = { on: 'eth_maxPriorityFeePerGas', result: '0x1c6bf52634000', times: 99 }
  const mend = world.fault(chainId, dear)
  expect(await pay({ ...deposit, mostFee: fee.most })).toMatchObject({
    is: 'unsent',
    error: { code: 'dearer' },
  })
  mend()
  expect(await pay({ ...deposit, mostFee: fee.most })).toMatchObject({ is: 'done' })
})

test('a deposit address on Solana has no place for dollars yet, and the quote counts what that takes', async () => {
  const { world, payer } = await phraseWallet()
  vi.stubGlobal('fetch', world.fetch)
  const { solanaAddress } = payer.account
  await world.fund('solana', solanaAddress, '1')
  await world.fund('solana', solanaAddress, '50', 'USDC')
  const token = { address: SOLANA_USDC, symbol: 'USDC', decimals: 6 }
  const pay = rowPayer({ chainId: 'solana', chainName: 'Solana', token, raw: 50_000_000n, ui: 50, usd: 50 })
  expect((await pay.feeOf({ ...payer, amount: '2' })).about).toBeGreaterThan(2_039_280n)
})

test('ZELVAR pays the fee of dollars that are paid in from Monad, and the quote says so', async () => {
  const { pay, deposit } = await paying('monad', 'USDC', MONAD_USDC)
  expect(await pay.feeOf(deposit)).toMatchObject({ about: 0n, most: 0n })
  expect(await pay({ ...deposit, mostFee: 0n })).toMatchObject({ is: 'done' })
})

test('where the coin for the fee is missing, the quote says so, and there is never an order', async () => {
  const { world, pay, deposit } = await paying('base', 'USDC', BASE_USDC)
  const account = { ...deposit.account, evmAddress: someone() }
  await world.fund('base', account.evmAddress, '50', 'USDC')
  const quoting = withDepositFee(Promise.resolve({ amountOut: 1n }), pay.feeOf({ ...deposit, account }))
  const refusal = await quoting.catch((error: unknown) => error)
  expect(feeShortOn(refusal)).toMatchObject({ network: 'base' })
})

test('a quote comes without its fee where no node says it', async () => {
  const { pay, deposit } = await paying('ethereum', 'ETH')
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  expect(await withDepositFee(Promise.resolve({ amountOut: 1n }), pay.feeOf(deposit))).toEqual({
    amountOut: 1n,
  })
})
