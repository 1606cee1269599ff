import { expect, onTestFinished, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { cosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { orThrow } from '#lib/outcome.ts'

import { confirmCosmosTx, getCosmosAccount } from './cosmosClient.ts'
import { getCosmosBalance } from './cosmosReads.ts'
import { executeCosmosSend, prepareCosmosSend } from './cosmosSend.ts'

const OSMOSIS = cosmosChain('osmosis')
const BASE = { account_number: '71', sequence: '4' }

test.each([BASE, { base_account: BASE }, { base_vesting_account: { base_account: BASE } }])(
  'the numbers of the account %j are found',
  async (account) => {
    const numbers = await getCosmosAccount(OSMOSIS, 'osmo1', async () => Response.json({ account }))
    expect(numbers).toEqual({ accountNumber: 71n, sequence: 4n })
  },
)

test('a missing sequence is an error, not 0', async () => {
  const fetch = async () => Response.json({ account: { account_number: '71' } })
  await expect(getCosmosAccount(OSMOSIS, 'osmo1', fetch)).rejects.toThrow('can’t be read')
})

test('the coin is found behind pages of airdrops', async () => {
  const fetch: Fetch = async (url) =>
    new URL(url as string).searchParams.get('pagination.key') === 'a+/='
      ? Response.json({ balances: [{ denom: 'uosmo', amount: '2500000' }] })
      : Response.json({
          balances: [{ denom: 'factory/spam', amount: '9' }],
          pagination: { next_key: 'a+/=' },
        })
  expect(await getCosmosBalance(OSMOSIS, 'osmo1', fetch)).toEqual({
    amount: 2.5,
    raw: 2_500_000n,
    available: true,
  })
})

async function setUp() {
  const { world, account, friend, payer } = await phraseWallet()
  const to = friend.cosmosAddresses['osmosis'] ?? ''
  return {
    world,
    friend,
    fund: (amount: string) => world.fund('osmosis', account.cosmosAddresses['osmosis'] ?? '', amount),
    prepare: (changed: object = {}) =>
      prepareCosmosSend('osmosis', { ...payer, to, amountText: '', sendMax: true, memo: '  ', ...changed }),
  }
}

test('a send needs a funded account, the right prefix and more than the fee', async () => {
  const { world, friend, fund, prepare } = await setUp()
  await expect(prepare()).rejects.toThrow("isn't funded yet")
  await fund('0.005')
  await expect(prepare({ to: friend.cosmosAddresses['cosmoshub'] })).rejects.toThrow('(expected osmo1…)')
  await expect(prepare()).rejects.toThrow('must be greater than zero')
  await fund('0.000001')
  await expect(prepare({ sendMax: false, amountText: '0.000002' })).rejects.toThrow('Insufficient OSMO')
  const plan = await prepare()
  expect(plan).toMatchObject({ amountRaw: 1n, feeUi: 0.005, memo: '' })
  await confirmCosmosTx(OSMOSIS, orThrow(await executeCosmosSend(plan)).hash, world.fetch)
})

test('a payment whose sequence number another one took is unsent once the index has had its time', async () => {
  const { fund, prepare } = await setUp()
  await fund('9')
  const [first, second] = [await prepare({ sendMax: false, amountText: '1' }), await prepare()]
  orThrow(await executeCosmosSend(first))
  const outcome = await executeCosmosSend(second, { timeoutMs: 0 })
  if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000)
  onTestFinished(() => later.mockRestore())
  expect(await outcome.checkStatus()).toMatchObject({ is: 'unsent' })
})

test('a payment that landed isn’t called unsent hours later by a node that has dropped it', async () => {
  const { world, fund, prepare } = await setUp()
  await fund('9')
  let hasDropped = false
  const fetch: Fetch = async (url, init) =>
    hasDropped && (url as string).includes('/txs/')
      ? Response.json({ code: 5, message: 'tx not found' }, { status: 404 })
      : world.fetch(url, init)
  const plan = await prepare({ sendMax: false, amountText: '1', fetch })
  await world.mining('osmosis', false)
  const outcome = await executeCosmosSend(plan, { timeoutMs: 0 })
  if (outcome.is !== 'unsure') throw new Error(`Ended as ${outcome.is}.`)
  await world.mining('osmosis', true)
  hasDropped = true
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 3_600_000)
  onTestFinished(() => later.mockRestore())
  expect(await outcome.checkStatus()).toBeUndefined()
})
