import 'fake-indexeddb/auto'

import { parseEther } from 'viem'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { listedPayments } from '#chains/testing/listedPayments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { orThrow, type Progress } from '#lib/outcome.ts'
import type { NadFunToken } from '#portfolio/launchpads/core/nadFunToken.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { quoteBuy } from '#swap/buy/quoteBuy.ts'
import { coinOf } from '#swap/buy/useBuySteps.ts'
import { createWorld, type World } from '#world/world.ts'

import { nadFunCurveBuy, nadFunCurveSell } from './nadFunTrades.ts'
import { pumpFunCurveBuy } from './pumpFunTrades.ts'
import { curveTrader } from './testing/curveTrader.ts'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['nadFun', 'pumpFun', 'routes'] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => world.close())

/** The page goes away at its broadcast. Answers with what it was about to send. */
function cutAtBroadcast(trade: () => Promise<unknown>): Promise<() => Promise<unknown>> {
  onTestFinished(() => void vi.stubGlobal('fetch', world.fetch))
  return new Promise((resolve, reject) => {
    vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
      if (typeof init?.body !== 'string' || !/send(Raw)?Transaction/.test(init.body))
        return world.fetch(url, init)
      vi.stubGlobal('fetch', world.fetch)
      resolve(() => world.fetch(url, { ...init, signal: null }))
      return new Promise(() => undefined)
    })
    trade().then((outcome) => reject(new Error('It ended uncut.', { cause: outcome })), reject)
  })
}

async function pumpBuyer() {
  const someone = curveTrader()
  await world.fund('solana', someone.account.solanaAddress, '5')
  const [mint, pay, amountRaw] = [world.feature('pumpFun').mints.EMBER, coinOf('solana'), 1_000_000_000n]
  const token = { ...pay, address: mint, symbol: 'EMBER', decimals: 6 }
  const account = someone.account as WalletAccount
  return {
    signed: someone.signed,
    buy: (onProgress?: (progress: Progress) => void) =>
      pumpFunCurveBuy({ ...someone, mint, symbol: 'EMBER', amountRaw, onProgress }),
    quote: () => quoteBuy({ account, token, pay, amountRaw, slippageBps: 150 }),
  }
}

test('a pump.fun buy that was cut off stops the next while it can land, and is named once it has', async () => {
  const { buy, quote, signed } = await pumpBuyer()
  const land = await cutAtBroadcast(buy)
  const stillOpen = expect.stringContaining('may still go through')
  expect(await quote()).toMatchObject({ why: stillOpen })
  // As from a review that stood open in another tab.
  expect(await buy()).toMatchObject({ is: 'unsent', error: { message: stillOpen } })
  expect(signed).toHaveLength(1)
  expect(await (await pumpBuyer()).quote()).toMatchObject({ earlier: undefined })

  await land()
  await expect.poll(quote).toMatchObject({ earlier: 'arrived' })
})

test('a pump.fun buy holds the screen until its fee is sent, and leaves no warning behind', async () => {
  const { buy, quote } = await pumpBuyer()
  const said: Progress[] = []
  orThrow(await buy((progress) => said.push(progress)))
  expect(said.filter(({ recorded }) => recorded)).toEqual([])
  expect(await quote()).toMatchObject({ launched: { kind: 'pumpfun' }, earlier: undefined })
})

test('a nad.fun buy is in the ledger before its broadcast, and holds the screen until its fee is sent', async () => {
  const someone = curveTrader()
  await world.fund('monad', someone.address, '1000')
  const token = (await fetchNadFunToken(world.feature('nadFun').tokens.GLOW)) as NadFunToken
  const trade = { ...someone, token, amountRaw: parseEther('100') }
  const said: Progress[] = []
  orThrow(await nadFunCurveBuy({ ...trade, onProgress: (progress) => said.push(progress) }))
  expect(said.filter(({ recorded }) => recorded)).toEqual([])
  orThrow(await nadFunCurveSell({ ...trade, amountRaw: parseEther('7') }))

  await cutAtBroadcast(() => nadFunCurveBuy({ ...trade, amountRaw: parseEther('50') }))
  expect(
    (await listedPayments())
      .filter(({ payer }) => payer === someone.address)
      .map(({ coin, amount, gets, end }) => [amount, coin.symbol, gets?.symbol, end?.is]),
  ).toEqual([
    [49.8, 'MON', 'GLOW', undefined],
    [7, 'GLOW', 'MON', 'done'],
    [99.6, 'MON', 'GLOW', 'done'],
  ])
})
