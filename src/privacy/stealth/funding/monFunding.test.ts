import 'fake-indexeddb/auto'

import { getBalance } from 'viem/actions'
import { afterEach, expect, test, vi } from 'vitest'

import { evmClient } from '#chains/evm/evmClient.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { chainById } from '#core/chains/chains.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { payOrder } from '#intents/payOrder.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { walletPayer } from '#send/walletPayer.ts'

import { ONECLICK_DIRECT } from '#config/deployment/intents.ts'
import { fundingLedger } from './fundingLedger.ts'
import {
  fundingKey,
  fundingTokens,
  isSameAddress,
  monFundingSources,
  monIntentAsset,
  openMonFunding,
  quoteMonFunding,
} from './monFunding.ts'

afterEach(() => void vi.unstubAllGlobals())

const row = (chainId: string, symbol: string, address = 'native', decimals = 18) =>
  ({
    chainId,
    chainName: chainId,
    token: { chainId, address, symbol, decimals },
    raw: 10n ** 20n,
    ui: 100,
    usd: 100,
  }) as PortfolioRow
const near = { symbol: 'NEAR', name: 'NEAR', amount: 50, raw: 50n * 10n ** 24n, usd: 1 } as ExternalHolding

async function funding() {
  const { world, account, payer } = await phraseWallet({ with: ['intents'] })
  vi.stubGlobal('fetch', world.fetch)
  world.price('MON', 1)
  world.price('ETH', 2000)
  await world.fund('base', account.evmAddress, '5')
  const catalogue = await fundingTokens()
  const rows = [row('monad', 'MON'), row('base', 'ETH'), row('solana', 'SOL', 'native', 9)]
  const sources = monFundingSources(catalogue, rows, [near])
  const eth = sources.find(({ token }) => token.chainId === 'base')
  if (!eth) throw new Error('ETH on Base is not listed')
  const target = { address: someone(), label: 'your mail key' }
  const ask = () => quoteMonFunding(account, catalogue, eth, parseAmount('0.01', 18) as bigint, target)
  return {
    world,
    account,
    payer,
    catalogue,
    sources,
    eth,
    target,
    ask,
    ledger: fundingLedger({ id: crypto.randomUUID() }),
  }
}

test('money from Monad itself is never offered, and the same address elsewhere comes last', async () => {
  const { sources } = await funding()
  expect(sources.map(({ token }) => [token.symbol, isSameAddress(token)])).toEqual([
    ['NEAR', false],
    ['SOL', false],
    ['ETH', true],
  ])
})

test('a deposit brings MON to the address, past the backend, and the order doesn’t name it', async () => {
  const { world, account, payer, eth, target, ask, ledger } = await funding()
  const mailer = { accountId: account.id, keyring: payer.keyring }
  const order = await openMonFunding(ledger, await ask(), await fundingKey(mailer, target))
  const pay = walletPayer(eth)
  const paying = (onProgress: Parameters<Parameters<typeof payOrder>[2]>[0]) =>
    pay?.({ account, keyring: payer.keyring, ...order, onProgress }) ?? Promise.reject(new Error('no payer'))
  expect((await payOrder(ledger, order, paying, undefined, ONECLICK_DIRECT)).is).toBe('done')
  await world.advance(1000)
  await world.advance(15_000)
  const monad = chainById('monad')
  if (!monad) throw new Error('no Monad')
  expect(await getBalance(evmClient(monad), { address: target.address })).toBeGreaterThan(18n * 10n ** 18n)
  expect(JSON.stringify(await ledger.read()).toLowerCase()).not.toContain(target.address.toLowerCase())
  expect(order.recipient).toBe(await fundingKey(mailer, { ...target, label: 'in another language' }))
  expect(order.recipient).not.toBe(await fundingKey(mailer, { ...target, address: someone() }))
  expect(world.requests.filter(({ url }) => url.startsWith('/intents'))).toEqual([])
})

test('an order that delivers over 3 % less than the price on the screen is not opened', async () => {
  const { world, ask, ledger } = await funding()
  const reviewed = await ask()
  world.price('ETH', 1944)
  await openMonFunding(ledger, reviewed, 'mail key')
  world.price('ETH', 1936)
  await expect(openMonFunding(ledger, reviewed, 'mail key')).rejects.toMatchObject({ code: 'intents-drift' })
  expect(await ledger.read()).toHaveLength(1)
})

test('MON is known by its id and its decimals, not by its name', async () => {
  const { catalogue } = await funding()
  const changed = (fields: object) =>
    catalogue.map((token) => (token.chainId === 'monad' && !token.contract ? { ...token, ...fields } : token))
  expect(monIntentAsset(catalogue).symbol).toBe('MON')
  for (const lie of [{ id: 'nep141:mon.omft.near' }, { decimals: 17 }])
    expect(() => monIntentAsset(changed(lie))).toThrow('unexpected asset id')
  expect(() => monIntentAsset([])).toThrow('does not list MON')
})
