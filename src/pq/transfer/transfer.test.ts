import 'fake-indexeddb/auto'

import { parseGwei, toHex } from 'viem'
import { describe, expect, onTestFinished, test } from 'vitest'

import { isPaidBy, readPayments } from '#chains/payments.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { type IntentQuote, intentQuote } from '#intents/intentQuote.ts'
import type { Outcome } from '#lib/outcome.ts'
import { fundedVaultCoins } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import { pqbtcDataSource } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import { readSpendFields } from '#pq/bitcoin/screens/spendFields.ts'
import { buildPlanRequest } from '#pq/bitcoin/spend/buildPlanRequest.ts'
import { suggestedFeeRate } from '#pq/bitcoin/spend/suggestedFeeRate.ts'
import { changeNearKeys, planNearKeyChange } from '#pq/near/changeNearKeys.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { assertDepositInTime, checkPqTransferPayable } from './checkPqTransferPayable.ts'
import type { PqTransferChain } from './core/pqTransferChains.ts'
import { heldVaultAddresses, type PqTransferRecord } from './core/pqTransferRecord.ts'
import { createPqTransfer } from './createPqTransfer.ts'
import { loadPqTransferEndpoint } from './loadPqTransferEndpoint.ts'
import { payPqTransfer } from './payPqTransfer.ts'
import { bitcoinEndpoint, scanPqTransferBitcoin } from './pqTransferBitcoin.ts'
import { pqTransferLedger } from './pqTransferLedger.ts'
import { quoteDepositFee } from './quoteDepositFee.ts'

const { owner, world, gasRises } = pqWorld({ with: ['pqAccounts', 'intents', 'nearDefi'] })

/** Vaults with three SOL and some MON, and a way to order a move of one coin from one to the other. */
async function mover(at: 0 | 1 = 0, holds = '0') {
  const { account, keyring, address } = await owner(at, { holds })
  const tokens = await fetchIntentTokens(world().fetch)
  const ledger = pqTransferLedger(account)
  const payer = { account, keyring, tokens, ledger }
  const endpoint = (chain: Exclude<PqTransferChain, 'bitcoin'>) =>
    loadPqTransferEndpoint(payer, chain, tokens)
  const coin = (chain: string) =>
    tokens.find(({ chainId, contract }) => chainId === chain && contract === null) as IntentToken
  const { vault, payer: solanaPayer } = await keyring.pqSolanaInfo(account.id, 0)
  await world().fund('solana', vault, '3')
  await world().fund('solana', solanaPayer, '1')
  const order = async (from: 'solana' | 'monad' = 'solana') => {
    const to = from === 'solana' ? 'monad' : 'solana'
    const [fromAsset, toAsset] = [coin(from), coin(to)]
    const [refundTo, recipient] = from === 'solana' ? [vault, address] : [address, vault]
    const amountRaw = 10n ** BigInt(fromAsset.decimals) * (from === 'solana' ? 1n : 40n)
    const places = { refundTo, recipient, amountRaw }
    const terms = { ...places, origin: fromAsset, destination: toAsset, deadlineHours: 1, dry: true }
    const trade = { ...places, from, to, isExternal: false, fromAsset, toAsset } as const
    return createPqTransfer(payer, ledger, trade, await intentQuote(terms), undefined)
  }
  const stored = async (depositAddress: string) =>
    (await ledger.read()).find((one) => one.depositAddress === depositAddress)
  const orderOf = (depositAddress: string) =>
    world()
      .feature('intents')
      .orders.find(({ place }) => place.address === depositAddress)
  return { payer, ledger, endpoint, coin, order, stored, orderOf }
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

interface Cut {
  at: string
  /** The first try, and what it leaves behind. */
  cut: (mine: Awaited<ReturnType<typeof mover>>, record: PqTransferRecord) => Promise<string>
  leaves: string
  again: Outcome['is']
}

const CUTS: readonly Cut[] = [
  {
    at: 'before the vault signs',
    cut: async ({ payer }, { depositAddress }) => {
      const dies = () => Promise.reject(new Error('cut'))
      const keyring = new Proxy(payer.keyring, {
        get: (ring, name) => (String(name).startsWith('signPq') ? dies : Reflect.get(ring, name)),
      })
      return (await payPqTransfer({ ...payer, keyring }, depositAddress)).is
    },
    leaves: 'unsent',
    again: 'done',
  },
  {
    at: 'when the deposit has left, and no node answers any more',
    cut: async ({ payer, stored }, { depositAddress, from }) => {
      let end: (() => void) | undefined
      const kept = await new Promise<PqTransferRecord | undefined>((resolve) => {
        void payPqTransfer(payer, depositAddress, ({ step }) => {
          if (step !== 'waiting' || end) return
          end = world().fault(from, { ...FAULTS.busy, times: 1000 })
          // If the tab is gone now, this is all that a later one knows.
          resolve(stored(depositAddress))
        })
      })
      end?.()
      return kept?.depositTx && kept.depositUnconfirmed ? 'a deposit that may arrive' : 'nothing'
    },
    leaves: 'a deposit that may arrive',
    again: 'unsent',
  },
]

describe('a transfer that is cut', () => {
  const everyCut = CUTS.flatMap((one) => (['solana', 'monad'] as const).map((from) => ({ ...one, from })))
  test.each(everyCut)('from $from $at is paid once', async ({ from, cut, leaves, again }) => {
    const mine = await mover(1, from === 'monad' ? '60' : '0')
    const { record } = await mine.order(from)
    expect(await cut(mine, record)).toBe(leaves)
    expect(await payPqTransfer(mine.payer, record.depositAddress)).toMatchObject({ is: again })
    await world().advance(2_000)
    const { deposited, amountIn } = mine.orderOf(record.depositAddress) ?? {}
    expect(deposited).toBe(amountIn)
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

test('nothing is ordered that its vault can’t pay for, or only at a higher fee than was shown', async () => {
  const { payer, ledger, coin } = await mover(1, '60')
  const [fromAsset, toAsset] = [coin('monad'), coin('solana')]
  const { address } = await payer.keyring.pqAccountInfo(payer.account.id, 0, 'monad')
  const { vault } = await payer.keyring.pqSolanaInfo(payer.account.id, 0)
  const amountRaw = 10n ** 18n
  const terms = { from: 'monad', to: 'solana', isExternal: false, fromAsset, toAsset, amountRaw } as const
  const order = { ...terms, refundTo: address, recipient: vault }
  const before = await ledger.read()
  const mostFee = await quoteDepositFee(payer, order)
  const tip = toHex(parseGwei('900'))
  const end = world().fault('monad', { on: 'eth_maxPriorityFeePerGas', result: tip, times: 1000 })
  const dearer = createPqTransfer(payer, ledger, order, { minAmountOut: 1n, mostFee }, undefined).finally(end)
  await expect(dearer).rejects.toThrow('has risen above what you were shown')

  const usdc = payer.tokens.find(({ chainId, symbol }) => chainId === 'ethereum' && symbol === 'USDC')
  const { address: onEthereum } = await payer.keyring.pqAccountInfo(payer.account.id, 0, 'ethereum')
  await world().fund('ethereum', onEthereum, '5', 'USDC')
  const tokens = { ...order, from: 'ethereum', fromAsset: usdc as IntentToken, amountRaw: 10n ** 6n } as const
  await expect(quoteDepositFee(payer, tokens)).rejects.toThrow('holds no ETH to pay the network fee')
  expect(await ledger.read()).toEqual(before)
})

test('NEAR takes part once only its post-quantum key counts, and pays as Quantus does', async () => {
  const { payer, ledger, endpoint, coin, orderOf } = await mover()
  const { account, keyring } = payer
  const { address } = await keyring.quantusAccountInfo(account.id)
  await world().fund('near', account.nearAddress, '20')
  await world().fund('quantus', address, '500')
  const move = async (from: 'near' | 'quantus', recipient: string) => {
    const to = from === 'near' ? 'quantus' : 'near'
    const fromAsset = coin(from)
    const amountRaw = 5n * 10n ** BigInt(fromAsset.decimals)
    const refundTo = from === 'near' ? account.nearAddress : address
    const trade = {
      from,
      to,
      isExternal: false,
      fromAsset,
      toAsset: coin(to),
      amountRaw,
      refundTo,
      recipient,
    } as const
    const { record } = await createPqTransfer(
      payer,
      ledger,
      trade,
      { minAmountOut: 1n } as IntentQuote,
      undefined,
    )
    const paid = await payPqTransfer(payer, record.depositAddress)
    await world().advance(2_000)
    return [paid.is, (orderOf(record.depositAddress)?.deposited ?? 0n) / amountRaw]
  }
  expect(await endpoint('near')).toMatchObject({ block: 'nearClassic' })
  expect(await move('near', address)).toEqual(['unsent', 0n])
  await changeNearKeys(payer, await planNearKeyChange(payer, 'safe'))
  expect(await endpoint('near')).toMatchObject({ block: null })
  expect(await move('near', address)).toEqual(['done', 1n])
  expect(await move('quantus', account.nearAddress)).toEqual(['done', 1n])
})

test.each(['monad', 'solana', 'near', 'quantus'] as const)(
  'all that the form calls available on %s can be moved, and stands in the list of payments',
  async (from) => {
    const { payer, ledger, endpoint, coin, orderOf } = await mover(1, '60')
    const { account, keyring } = payer
    await world().fund('near', account.nearAddress, '20')
    await world().fund('quantus', (await keyring.quantusAccountInfo(account.id)).address, '500')
    if (from === 'near') await changeNearKeys(payer, await planNearKeyChange(payer, 'safe'))
    const to = from === 'solana' ? 'monad' : 'solana'
    const [source, destination] = [await endpoint(from), await endpoint(to)]
    const fromAsset = coin(from)
    const amountRaw = source.balances[fromAsset.id] ?? 0n
    const places = { refundTo: source.address, recipient: destination.address }
    const order = { from, to, isExternal: false, fromAsset, toAsset: coin(to), amountRaw, ...places } as const
    const mostFee = await quoteDepositFee(payer, order)
    const preview = { minAmountOut: 1n, mostFee }
    onTestFinished(gasRises())
    const { record } = await createPqTransfer(payer, ledger, order, preview, undefined)
    const paid = await payPqTransfer(payer, record.depositAddress, undefined, mostFee)
    expect(paid).toMatchObject({ is: 'done' })
    await world().advance(2_000)
    expect(orderOf(record.depositAddress)?.deposited).toBe(amountRaw)
    const kept = (await readPayments()).find((one) => one.to === record.depositAddress)
    expect(kept).toMatchObject({ network: from, amount: Number(record.amount), end: { is: 'done' } })
    expect(kept && isPaidBy(kept, account)).toBe(true)
  },
)

test('each transfer into the Bitcoin vault gets an address of its own, beyond those of the vault’s own screen', async () => {
  const { payer, coin, ledger } = await mover()
  const { account, keyring } = payer
  const scan = async () => scanPqTransferBitcoin(keyring.pqbtc(account.id), 'fast2', await ledger.read())
  const bitcoin = await scan()
  const [fromAsset, toAsset] = [coin('solana'), coin('bitcoin')]
  expect(bitcoinEndpoint(bitcoin, [toAsset])).toMatchObject({ block: null, balances: { [toAsset.id]: 0n } })
  const { vault } = await keyring.pqSolanaInfo(account.id, 0)
  const order = { from: 'solana', to: 'bitcoin', isExternal: false, fromAsset, toAsset } as const
  const terms = { amountRaw: 10n ** 9n, refundTo: vault, recipient: bitcoin.receive?.address ?? '' }
  const preview = { minAmountOut: 1n } as IntentQuote
  // Two tabs with the same scan.
  const made = await Promise.all(
    [1, 2].map(() => createPqTransfer(payer, ledger, { ...order, ...terms }, preview, bitcoin)),
  )
  const places = made.map(({ record: { recipient } }) =>
    bitcoin.vault.keys.findIndex((key) => key.level === 'fast2' && key.address === recipient),
  )
  const first = bitcoin.vault.keys.findIndex(({ level }) => level === 'fast2')
  expect(places.map((place) => place - first - bitcoin.vault.next.fast2)).toEqual([8, 9])
  expect((await scan()).receive?.index).toBe(bitcoin.vault.next.fast2 + 10)
})

test('a whole deposit of the Bitcoin vault can be moved, also when fees have risen or fallen a little since', async () => {
  const { payer, coin, ledger } = await mover()
  const handle = payer.keyring.pqbtc(payer.account.id)
  const key = await handle.issue({ network: 'mainnet', level: 'fast2', index: 0 })
  await world().fund('bitcoin', key.address, '0.001')
  const bitcoin = await scanPqTransferBitcoin(handle, 'fast2', [])
  const [fromAsset, toAsset] = [coin('bitcoin'), coin('solana')]
  const amountRaw = bitcoinEndpoint(bitcoin, [fromAsset]).balances[fromAsset.id] ?? 0n
  expect(amountRaw).toBeGreaterThan(90_000n)
  const { vault } = await payer.keyring.pqSolanaInfo(payer.account.id, 0)
  const order = { from: 'bitcoin', to: 'solana', isExternal: false, fromAsset, toAsset } as const
  const terms = { amountRaw, refundTo: '', recipient: vault }
  const preview = { minAmountOut: 1n } as IntentQuote
  const { record } = await createPqTransfer(payer, ledger, { ...order, ...terms }, preview, bitcoin)

  const source = pqbtcDataSource('mainnet')
  const coins = fundedVaultCoins(bitcoin.vault)
  const suggested = suggestedFeeRate(await source.feeRate())
  const asked = { to: record.depositAddress, amount: record.amount, isMax: false, isOtherLevel: false }
  const read = (rate: number, feeRate = '') =>
    readSpendFields({ ...asked, feeRate }, coins, 'mainnet', rate, true)
  expect(read(1.5 * suggested)?.problem).toBe('tooMuch')
  for (const spend of [read(1.2 * suggested), read(suggested), read(suggested, '1'), read(0.7 * suggested)]) {
    if (!spend?.form.amount) throw new Error('No amount was read')
    expect(spend.problem).toBeUndefined()
    const { pick, form, changeLevel } = spend
    const previousTxHex = await source.txHex(pick.coin.txid)
    const wish = { ...form, amount: form.amount as bigint | 'max', changeLevel, previousTxHex }
    const plan = await handle.plan(buildPlanRequest(bitcoin.vault, pick, wish))
    expect(plan.outputs[0]).toMatchObject({ role: 'pay', value: String(amountRaw) })
    await handle.cancelPlan(key)
  }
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

test('a deposit whose search took longer than its order waits is not signed', async () => {
  const ledger = { read: async () => [record] }
  const hour = 60 * MINUTE
  await assertDepositInTime(ledger, record.depositAddress, NOW)
  await assertDepositInTime(ledger, 'a friend', NOW + hour)
  await expect(assertDepositInTime(ledger, record.depositAddress, NOW + hour)).rejects.toThrow('has closed')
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
