import 'fake-indexeddb/auto'

import { describe, expect, test } from 'vitest'

import type { IntentToken } from '#intents/core/intentTokens.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { intentQuote } from '#intents/intentQuote.ts'
import type { Outcome } from '#lib/outcome.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { checkPqTransferPayable } from './checkPqTransferPayable.ts'
import type { PqTransferChain } from './core/pqTransferChains.ts'
import { heldVaultAddresses, type PqTransferRecord } from './core/pqTransferRecord.ts'
import { createPqTransfer } from './createPqTransfer.ts'
import { loadPqTransferEndpoint } from './loadPqTransferEndpoint.ts'
import { payPqTransfer } from './payPqTransfer.ts'
import { pqTransferLedger } from './pqTransferLedger.ts'

const { owner, world } = pqWorld({ with: ['pqAccounts', 'intents', 'near'] })

/** Vaults with three SOL and nothing on Monad, and a way to order a move of one SOL. */
async function mover(at: 0 | 1 = 0) {
  const { account, keyring, address } = await owner(at, { holds: '0' })
  const tokens = await fetchIntentTokens(world().fetch)
  const ledger = pqTransferLedger(account)
  const payer = { account, keyring, accounts: [account], tokens, ledger }
  const endpoint = (chain: Exclude<PqTransferChain, 'bitcoin'>) =>
    loadPqTransferEndpoint(payer, chain, tokens)
  const coin = (chain: string) =>
    tokens.find(({ chainId, contract }) => chainId === chain && contract === null) as IntentToken
  const { vault, payer: solanaPayer } = await keyring.pqSolanaInfo(account.id, 0)
  await world().fund('solana', vault, '3')
  await world().fund('solana', solanaPayer, '1')
  const order = async () => {
    const trade = { fromAsset: coin('solana'), toAsset: coin('monad'), amountRaw: 10n ** 9n }
    const terms = { origin: trade.fromAsset, destination: trade.toAsset, amountRaw: trade.amountRaw }
    const preview = await intentQuote({
      ...terms,
      refundTo: vault,
      recipient: address,
      deadlineHours: 1,
      dry: true,
    })
    const places = {
      from: 'solana',
      to: 'monad',
      isExternal: false,
      refundTo: vault,
      recipient: address,
    } as const
    return createPqTransfer(payer, ledger, { ...trade, ...places }, preview, undefined)
  }
  const stored = async (depositAddress: string) =>
    (await ledger.read()).find((one) => one.depositAddress === depositAddress)
  const orderOf = (depositAddress: string) =>
    world()
      .feature('intents')
      .orders.find(({ place }) => place.address === depositAddress)
  return { payer, ledger, endpoint, order, stored, orderOf }
}

test('one SOL moves from the vault on Solana to the account on Monad, and the ledger follows it', async () => {
  const { payer, ledger, endpoint, order, stored } = await mover()
  const [before] = Object.values((await endpoint('solana')).balances)
  const { record, hasMoved } = await order()
  expect(record).toMatchObject({ amount: '1', fromSymbol: 'SOL', toSymbol: 'MON', status: 'PENDING_DEPOSIT' })
  expect(hasMoved).toBe(false)
  const paid = await payPqTransfer(payer, record.depositAddress)
  expect(paid).toMatchObject({ is: 'done' })
  expect(await stored(record.depositAddress)).toMatchObject({ depositTx: paid.is === 'done' && paid.hash })
  await world().advance(2_000)
  await world().advance(20_000)
  const stop = ledger.follow()
  await expect.poll(() => stored(record.depositAddress)).toMatchObject({ status: 'SUCCESS' })
  stop()
  const after = await endpoint('solana')
  expect(after.balances[record.fromAsset]).toBe((before ?? 0n) - 10n ** 9n)
  const [arrived] = Object.values((await endpoint('monad')).balances)
  expect(arrived).toBeGreaterThan(0n)
})

const silence = () => world().fault('solana', { ...FAULTS.busy, times: 1000 })

interface Cut {
  at: string
  /** The first try, and whether its deposit left. */
  cut: (mine: Awaited<ReturnType<typeof mover>>, deposit: string) => Promise<Outcome>
  ends: Outcome['is']
  again: Outcome['is']
}

const CUTS: readonly Cut[] = [
  {
    at: 'before the vault signs',
    cut: ({ payer }, deposit) => {
      const signPqSolanaExec = () => Promise.reject(new Error('cut'))
      const keyring = new Proxy(payer.keyring, {
        get: (ring, name) => (name === 'signPqSolanaExec' ? signPqSolanaExec : Reflect.get(ring, name)),
      })
      return payPqTransfer({ ...payer, keyring }, deposit)
    },
    ends: 'unsent',
    again: 'done',
  },
  {
    at: 'when the deposit has left, and no node answers any more',
    cut: async ({ payer }, deposit) => {
      let end: (() => void) | undefined
      const late = new Promise<Outcome>((resolve) => {
        void payPqTransfer(payer, deposit, ({ step }) => {
          if (step !== 'waiting' || end) return
          end = silence()
          // Whoever began it is gone; what it wrote down before the broadcast is all that is left.
          resolve({ is: 'unsent', error: new Error('gone') })
        })
      })
      const outcome = await late
      end?.()
      return outcome
    },
    ends: 'unsent',
    again: 'unsent',
  },
]

describe('a transfer that is cut', () => {
  test.each(CUTS)('$at is paid once', async ({ cut, ends, again }) => {
    const mine = await mover(1)
    const { record } = await mine.order()
    expect(await cut(mine, record.depositAddress)).toMatchObject({ is: ends })
    expect(await payPqTransfer(mine.payer, record.depositAddress)).toMatchObject({ is: again })
    await world().advance(2_000)
    expect(mine.orderOf(record.depositAddress)?.deposited).toBe(10n ** 9n)
  })

  test('or sent from two tabs at once, is paid once', async () => {
    const { payer, order, orderOf } = await mover(1)
    const { record } = await order()
    const both = await Promise.all([1, 2].map(() => payPqTransfer(payer, record.depositAddress)))
    expect(both.map(({ is }) => is).toSorted()).toEqual(['done', 'unsent'])
    await world().advance(2_000)
    expect(orderOf(record.depositAddress)?.deposited).toBe(10n ** 9n)
  })
})

const NOW = 1_700_000_000_000
const MINUTE = 60_000
const asset = {
  id: 'nep141:sol.omft.near',
  chainId: 'solana',
  contract: null,
  symbol: 'SOL',
  decimals: 9,
} as IntentToken
const record: PqTransferRecord = {
  depositAddress: 'deposit',
  from: 'solana',
  to: 'near',
  toChain: 'NEAR',
  fromSymbol: 'SOL',
  toSymbol: 'NEAR',
  fromAsset: asset.id,
  amount: '0.0015',
  expected: '0.1',
  recipient: 'me.near',
  refundTo: 'vault',
  createdAt: NOW - 2 * MINUTE,
  deadline: new Date(NOW + 60 * MINUTE).toISOString(),
  status: 'PENDING_DEPOSIT',
}
const waiting = { status: 'PENDING_DEPOSIT', destinationTx: null, refundReason: null, explicit: true }

test.each<[string, Partial<PqTransferRecord>, object | undefined, bigint | string]>([
  ['whose deposit is awaited', {}, waiting, 1_500_000n],
  ['whose new order the service doesn’t know yet', {}, undefined, 1_500_000n],
  [
    'that was tried before, and the service is silent',
    { payTriedAt: NOW - MINUTE },
    undefined,
    'Could not confirm',
  ],
  [
    'that is older, and the service is silent',
    { createdAt: NOW - 4 * MINUTE },
    undefined,
    'Could not confirm',
  ],
  ['with a deposit', { depositTx: 'unconfirmed' }, waiting, 'already sent'],
  ['that the service knows as paid', {}, { ...waiting, status: 'PROCESSING' }, 'already has a deposit'],
  ['whose deadline is near', { deadline: new Date(NOW + 10 * MINUTE).toISOString() }, waiting, 'has closed'],
  ['that needs a memo', { depositMemo: '7' }, waiting, 'needs a memo'],
  ['of another asset', { fromAsset: 'nep141:btc.omft.near' }, waiting, 'does not match'],
  ['of another network', { from: 'near' }, waiting, 'does not match'],
  ['of nothing', { amount: '0' }, waiting, 'greater than zero'],
])('a transfer %s', async (_, fields, answer, result) => {
  const askStatus = () =>
    answer ? Promise.resolve(answer as typeof waiting) : Promise.reject(new Error('silent'))
  const amount = await checkPqTransferPayable({ ...record, ...fields }, asset, {
    nowMs: NOW,
    askStatus,
  }).catch((error: Error) => error.message)
  expect(String(amount)).toContain(String(result))
})

test('an address of the Bitcoin vault stays taken while its transfer is open, and for two days', () => {
  const at = (hours: number, fields: Partial<PqTransferRecord>) => ({
    ...record,
    createdAt: NOW - hours * 60 * MINUTE,
    ...fields,
  })
  const records = [
    at(90, { to: 'bitcoin', recipient: 'open' }),
    at(90, { to: 'bitcoin', recipient: 'over', status: 'SUCCESS' }),
    at(40, { from: 'bitcoin', refundTo: 'late', status: 'REFUNDED' }),
    at(1, { to: 'external', recipient: 'theirs' }),
  ]
  expect([...heldVaultAddresses(records, NOW)]).toEqual(['open', 'late'])
})
