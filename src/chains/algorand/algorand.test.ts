import { describe, expect, test } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { orThrow } from '#lib/outcome.ts'

import { type AlgorandAccount, getAlgorandAccount } from './algorandAccount.ts'
import { algorandAssetRisk, getAlgorandAsset, searchAlgorandAssets } from './algorandAssets.ts'
import {
  algorandExplorerAccount,
  algorandExplorerAsset,
  algorandValidUntilMs,
  findAlgorandTxn,
  getAlgorandParams,
  submitAlgorandTxns,
  waitAlgorandConfirmation,
} from './algorandClient.ts'
import {
  checkAlgorandSend,
  executeAlgorandSend,
  optInAlgorandAsset,
  prepareAlgorandSend,
} from './algorandSend.ts'
import { getAlgorandActivity } from './getAlgorandActivity.ts'
import { getAlgorandHoldings } from './getAlgorandHoldings.ts'

const USDC = { assetId: 31_566_704n }
const SOMEONE = 'ZW3ISEHZUHPO7OZGMKLKIIMKVICOUDRCERI454I3DB2BH52HGLSO67W754'

test('accounts and assets have their pages at the explorer', () => {
  expect([algorandExplorerAccount('../x'), algorandExplorerAsset(USDC.assetId)]).toEqual([
    expect.stringMatching(/algorand\/account\/\.\.%2Fx$/),
    expect.stringMatching(/algorand\/asset\/31566704$/),
  ])
})

test('an asset reaches the classic address once that has opted in', async () => {
  const { world, account, payer } = await phraseWallet()
  const { algorandAddress: from, algorandClassicAddress: to } = account
  await world.fund('algorand', from, '1')
  await world.fund('algorand', from, '25', 'USDC')
  await world.fund('algorand', to, '0.2')
  const prepare = () =>
    prepareAlgorandSend(USDC, { ...payer, to: to.toLowerCase(), amountText: '', sendMax: true })
  const optIn = () => optInAlgorandAsset(payer, { ...USDC, accountType: 'classic' })

  await expect(prepare()).rejects.toThrow("hasn't opted in")
  await expect(optIn()).rejects.toThrow('Add some ALGO first')
  await world.fund('algorand', to, '0.001')
  expect(await optIn()).toMatchObject({ is: 'done' })
  expect(await optIn()).toBeNull()

  const { hash } = orThrow(await executeAlgorandSend(await prepare()))
  expect(await waitAlgorandConfirmation(hash, 12, world.fetch)).toBe(true)
  expect((await getAlgorandHoldings(to, world.fetch)).assets).toMatchObject([
    { symbol: 'USDC', amount: 25, usdPrice: 1 },
  ])
  expect(await getAlgorandActivity(to, 2, world.fetch)).toMatchObject([
    { id: hash, direction: 'in', counterparty: from, ...USDC, amount: 25_000_000n },
    { direction: 'self', amount: 0n },
  ])
})

test('Max leaves the minimum balance, and the fee that was shown is the fee that is signed', async () => {
  const { world, account, payer } = await phraseWallet()
  await world.fund('algorand', account.algorandAddress, '3')
  let perByte = 10
  const fetch: Fetch = async (...asked) => {
    const answer = await world.fetch(...asked)
    return new Response((await answer.text()).replace('"fee":0', `"fee":${perByte}`), answer)
  }
  const plan = await prepareAlgorandSend(
    { assetId: 0n },
    { ...payer, fetch, to: SOMEONE, amountText: '', sendMax: true },
  )
  expect(plan).toMatchObject({ amountUi: 2.8974, feeUi: 0.0026 })
  perByte = 900
  orThrow(await executeAlgorandSend(plan))
  expect((await getAlgorandAccount(account.algorandAddress, world.fetch)).amount).toBe(100_000n)
})

test.each([
  ['for each byte', '"fee":0', '"fee":3000000'],
  ['at least', '"min-fee":1000', '"min-fee":700000000'],
])('a node that asks for all of it %s gets 0.1 ALGO at most', async (_, honest, lie) => {
  const { world, account, payer } = await phraseWallet()
  await world.fund('algorand', account.algorandAddress, '1000')
  const fetch: Fetch = async (...asked) => {
    const answer = await world.fetch(...asked)
    return new Response((await answer.text()).replace(honest, lie), answer)
  }
  expect(await optInAlgorandAsset({ ...payer, fetch }, USDC)).toMatchObject({ is: 'done' })
  expect((await getAlgorandAccount(account.algorandAddress, world.fetch)).amount).toBe(999_900_000n)
})

// The next payment after a refused one goes by the clock, also after a reload.
test('the clock calls a transaction expired soon after the last block that could take it, and never before', async () => {
  const { world } = await phraseWallet()
  const params = await getAlgorandParams(world.fetch)
  const look = () => findAlgorandTxn('A'.repeat(52), params.lastValid, world.fetch)
  await world.advance(algorandValidUntilMs(params) - Date.now() - 15_000)
  expect(await look()).toEqual({ is: 'missing' })
  await world.advance(15_000)
  expect(await look()).toEqual({ is: 'expired' })
})

const holding = (frozen: boolean) => [{ assetId: 7n, amount: 50n, frozen }]
const SENDER: AlgorandAccount = {
  address: '',
  amount: 900_000n,
  minBalance: 200_000n,
  holdings: holding(false),
  authAddr: null,
}

test.each([
  [{ authAddr: SOMEONE }, {}, 'Another key controls'],
  [{}, { amount: 0n }, 'greater than zero'],
  [{}, { assetId: 0n, amount: 699_001n }, 'keeps 0.2 ALGO'],
  [{}, { assetId: 0n, amount: 99_999n }, 'at least 0.1 ALGO'],
  [{}, { assetId: 8n }, 'doesn’t hold'],
  [{ holdings: holding(true) }, { amount: 51n }, 'frozen'],
  [{}, { amount: 51n }, 'less of this coin'],
  [{ amount: 200_999n }, {}, 'a little more ALGO'],
])('refusal %# of a transfer', (sender, transfer, sentence) => {
  const facts = { assetId: 7n, amount: 50n, fee: 1000n, receiverOptedIn: true, receiverEmpty: true }
  expect(() => checkAlgorandSend({ ...facts, sender: { ...SENDER, ...sender }, ...transfer })).toThrow(
    sentence,
  )
})

describe('the nodes', () => {
  test("a refusal is final, and a node's failure is not", async () => {
    const statuses = [400, 503, 200]
    const fetch = async () =>
      Response.json({ message: 'overspend', txId: 'A' }, { status: statuses.shift() ?? 500 })
    await expect(submitAlgorandTxns(['AA=='], fetch)).rejects.toThrow('Not enough ALGO')
    await submitAlgorandTxns(['AA=='], fetch)
    expect(statuses).toEqual([])
  })

  test('a pool error ends the wait, whatever words it holds', async () => {
    const fetch = async () => Response.json({ 'pool-error': 'the node dropped it' })
    await expect(waitAlgorandConfirmation('A', 12, fetch)).rejects.toThrow('the node dropped it')
  })

  test('64-bit amounts stay exact, and digits in a name stay as they are', async () => {
    const text = '{"amount":18446744073709551615,"params":{"name":"a:1234567890123456789,","decimals":0}}'
    const fetch = async () => new Response(text)
    expect((await getAlgorandAccount(SOMEONE, fetch)).amount).toBe(2n ** 64n - 1n)
    expect((await getAlgorandAsset(1n, fetch)).name).toBe('a:1234567890123456789,')
  })
})

test.each([
  [2n, 'suspicious', { freeze: SOMEONE }, 'danger', ['suspicious', 'freeze']],
  [3n, 'trusted', { clawback: SOMEONE }, 'ok', []],
  [4n, 'unverified', { 'default-frozen': true }, 'danger', ['defaultFrozen']],
  [5n, 'other', { clawback: SOMEONE, freeze: `${'A'.repeat(52)}Y5HFKQ` }, 'warn', ['clawback']],
])('asset %s, listed as %s with %j, is %s', async (id, verification_tier, params, level, reasons) => {
  const fetch = async () => Response.json({ verification_tier, params: { ...params, decimals: 2 } })
  expect(algorandAssetRisk(await getAlgorandAsset(id, fetch))).toEqual({ level, reasons })
})

test('a search puts the trustworthy first and leaves collectibles out', async () => {
  const results = [
    { asset_id: 11, verification_tier: 'suspicious' },
    { asset_id: 12, is_collectible: true },
    { asset_id: 13 },
    { asset_id: 312769 },
  ]
  const found = await searchAlgorandAssets(' usd ', async () => Response.json({ results }))
  expect(found.map(({ id }) => id)).toEqual([312_769n, 13n, 11n])
})
