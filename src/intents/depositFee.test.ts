import 'fake-indexeddb/auto'

import { afterEach, expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { someone } from '#chains/testing/testWallet.ts'

import { quoteDepositFee, withDepositFee } from './depositFee.ts'
import { payIntentsDeposit } from './payIntentsDeposit.ts'

afterEach(() => void vi.unstubAllGlobals())

test.each([
  ['MON', 'monad', 'native', 18, 21_000n],
  ['USDC', 'base', '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913', 6, 30_000n],
])(
  'a deposit of 2 %s from %s costs no more than was shown',
  async (symbol, chainId, address, decimals, leastGas) => {
    const { world, payer } = await phraseWallet()
    vi.stubGlobal('fetch', world.fetch)
    const from = payer.account.evmAddress
    await world.fund(chainId, from, '50')
    if (address !== 'native') await world.fund(chainId, from, '50', symbol)
    const token = { address, symbol, decimals }
    const row = { chainId, chainName: chainId, token, raw: 0n, ui: 50, usd: null }
    const source = { chainId, token: address, from, amountRaw: 2n * 10n ** BigInt(decimals) }
    const fee = await quoteDepositFee(source)
    expect(fee?.about).toBeGreaterThan(leastGas * 10n ** 9n)
    const pay = () =>
      payIntentsDeposit(row, { ...payer, depositAddress: someone(), amount: '2', mostFee: fee?.most })

    // 0.0005 coins for each unit of gas
    const dear = { on: 'eth_maxPriorityFeePerGas', result: '0x1c6bf52634000', times: 99 }
    const mend = world.fault(chainId, dear)
    expect(await pay()).toMatchObject({ is: 'unsent', error: { code: 'dearer' } })
    mend()
    expect(await pay()).toMatchObject({ is: 'done' })
  },
)

test('a quote comes without its fee where no node says it', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const source = { chainId: 'ethereum', token: 'native', from: someone(), amountRaw: 1n }
  expect(await withDepositFee(Promise.resolve({ amountOut: 1n }), source)).toEqual({ amountOut: 1n })
})
