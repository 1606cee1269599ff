import type { Address } from '@solana/kit'
import { expect, onTestFinished, test, vi } from 'vitest'

import { readPayments } from '#chains/payments.ts'
import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { KAMINO_RESERVES, marginfi, MARGINFI_BANKS } from '#config/deployment/solanaYield.ts'
import { systemTransferIx } from '#core/chains/solana/transferInstructions.ts'
import { type OnProgress, orThrow, type Outcome } from '#lib/outcome.ts'
import { withFields } from '#world/solanaYield/layouts.ts'
import { openKaminoLoan } from '#world/solanaYield/kamino.ts'
import { openMarginfiLoan } from '#world/solanaYield/marginfi.ts'
import { openPerpsPosition } from '#world/solanaYield/perps.ts'

import { anchorDiscriminator } from './core/instructions.ts'
import { liquidityToCollateral } from './core/kaminoAccounts.ts'
import { hasSolanaDeposits } from './hasSolanaDeposits.ts'
import { jitoStake, jitoUnstake, loadJitoView } from './jito.ts'
import { KAMINO_RENT, kaminoDeposit, kaminoWithdraw, loadKaminoView } from './kamino.ts'
import { loadPerpsPositions } from './loadPerpsPositions.ts'
import { ACCOUNT_RENT, loadMarginfiView, marginfiDeposit, marginfiWithdraw } from './marginfi.ts'
import { readLamports } from './reads.ts'
import { simulateThenSend, type YieldTransaction } from './simulateThenSend.ts'

const SOL = 1_000_000_000n
const USD = 1_000_000n

/** A wallet with 10 SOL and 500 USDC. */
async function setUp() {
  keepStoreInMemory()
  const { world, account, friend, payer } = await phraseWallet({ with: ['solanaYield'] })
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const wallet = account.solanaAddress as Address
  await world.fund('solana', wallet, '10')
  await world.fund('solana', wallet, '500', 'USDC')
  const send = (
    transaction: YieldTransaction | Promise<YieldTransaction>,
    onProgress: OnProgress = () => {},
  ) => simulateThenSend(payer, async () => transaction, onProgress)
  const run = async (transaction: Promise<YieldTransaction>) => orThrow(await send(transaction))
  return { world, wallet, friend, send, run }
}

const refused = (sentence: string) => ({
  is: 'unsent',
  error: { message: expect.stringContaining(sentence) },
})

test('Jito: SOL goes in at the pool’s rate and comes back less its fee', async () => {
  const { world, wallet, send, run } = await setUp()
  await run(jitoStake(wallet, 5n * SOL))
  const staked = await loadJitoView(wallet)
  expect(staked).toMatchObject({
    jitoSolRaw: 4n * SOL,
    rate: 1.25,
    apy: 0.0714,
    reserveAvailable: 505n * SOL,
  })
  expect(await send(jitoUnstake(wallet, 5n * SOL))).toMatchObject(refused('More JitoSOL than you hold'))
  await run(jitoUnstake(wallet, 4n * SOL))
  expect((await readLamports(wallet)) - staked.solLamports).toBe(4_995_000_000n - 5000n)
  await world.fund('solana', wallet, '900', 'JitoSOL')
  expect(await send(jitoUnstake(wallet, 900n * SOL))).toMatchObject(refused('only holds 500.0'))
})

test('Kamino: a new wallet deposits two coins and takes out a part and all', async () => {
  const { wallet, send, run } = await setUp()
  const [sol, usdc] = KAMINO_RESERVES
  await run(kaminoDeposit(wallet, sol, 2_200_000_000n))
  await run(kaminoDeposit(wallet, usdc, 110n * USD))
  await run(kaminoWithdraw(wallet, usdc, 11n * USD, false))
  expect(await send(kaminoWithdraw(wallet, usdc, 100n * USD, false))).toMatchObject(
    refused('More than you have deposited'),
  )
  const { positions, reserves } = await loadKaminoView(wallet)
  expect(positions.map(({ liquidity }) => liquidity)).toEqual([2_200_000_000n, 99n * USD])
  expect(reserves).toMatchObject([
    // 80 % is lent at 8 %, and Kamino keeps a tenth.
    { apySource: 'chain', supplyApy: expect.closeTo(Math.expm1(0.8 * 0.08 * 0.9), 5) },
    { apySource: 'api', supplyApy: 0.0461, walletRaw: 401n * USD },
  ])
  expect(reserves.map(({ reserve }) => liquidityToCollateral(reserve, 12n))).toEqual([11n, 11n])

  const before = await readLamports(wallet)
  await run(kaminoWithdraw(wallet, sol, 0n, true))
  expect((await readLamports(wallet)) - before).toBe(2_200_000_000n - 5000n)
})

test('Kamino: a deposit from before its reserve had a farm comes out, too', async () => {
  const { world, wallet, run } = await setUp()
  openKaminoLoan(await world.solana(), wallet)
  await run(kaminoWithdraw(wallet, KAMINO_RESERVES[0], SOL, false))
  expect(await readLamports(wallet)).toBeGreaterThan(10_900_000_000n)
})

test('a first Kamino deposit of all SOL needs what opens the accounts', async () => {
  const { wallet, send, run } = await setUp()
  const [sol] = KAMINO_RESERVES
  const kept = 20_000_000n
  const most = (await readLamports(wallet)) - kept
  expect(await send(kaminoDeposit(wallet, sol, most))).toMatchObject(
    refused('Not enough SOL: this takes about'),
  )
  expect(await hasSolanaDeposits(wallet)).toBe(false)
  await run(kaminoDeposit(wallet, sol, most - KAMINO_RENT))
  expect(await hasSolanaDeposits(wallet)).toBe(true)
})

test('all SOL that marginfi’s “Max” offers goes in, and comes out again with what was kept', async () => {
  const { wallet, run } = await setUp()
  const [sol] = MARGINFI_BANKS
  const most = (await readLamports(wallet)) - 20_000_000n - ACCOUNT_RENT
  await run(marginfiDeposit(wallet, sol, most))
  expect(await hasSolanaDeposits(wallet)).toBe(true)
  await run(marginfiWithdraw(wallet, sol, most, true))
  expect(await hasSolanaDeposits(wallet)).toBe(false)
  expect(await readLamports(wallet)).toBeGreaterThan(most)
})

test('marginfi: the same, with both banks in the health check', async () => {
  const { wallet, run } = await setUp()
  const [sol, usdc] = MARGINFI_BANKS
  await run(marginfiDeposit(wallet, sol, 3n * SOL))
  await run(marginfiDeposit(wallet, usdc, 200n * USD))
  await run(marginfiWithdraw(wallet, usdc, 50n * USD, false))
  const before = await readLamports(wallet)
  await run(marginfiWithdraw(wallet, sol, 0n, true))
  expect((await readLamports(wallet)) - before).toBe(3n * SOL - 5000n)
  expect((await loadMarginfiView(wallet)).positions).toMatchObject([{ meta: usdc, amount: 150n * USD }])
  expect([...anchorDiscriminator('lending_account_deposit').done()]).toEqual([
    171, 94, 235, 103, 82, 64, 212, 140,
  ])
})

test('marginfi: an account from its own app is used, and a failed search opens no second one', async () => {
  const { world, wallet, friend, send, run } = await setUp()
  const older = friend.solanaAddress as Address
  const data = withFields(Buffer.alloc(2312), { 8: marginfi.group as Address, 40: wallet })
  ;(await world.solana()).setAccount(older, marginfi.program as Address, data)
  const mends = ['solana', 'rpc/solana'].map((nodes) =>
    world.fault(nodes, { on: 'getProgramAccounts', status: 403, times: 99 }),
  )
  expect(await send(marginfiDeposit(wallet, MARGINFI_BANKS[1], USD))).toMatchObject(
    refused('already have a marginfi account'),
  )
  expect((await loadMarginfiView(wallet)).isAccountUnknown).toBe(true)
  for (const mend of mends) mend()
  await run(marginfiDeposit(wallet, MARGINFI_BANKS[1], USD))
  expect((await loadMarginfiView(wallet)).accounts).toMatchObject([{ address: older, balances: [{}] }])
})

test('marginfi: a node that misses an account opens no second one, and where there are two, both pay out', async () => {
  const { world, wallet, run } = await setUp()
  const [sol, usdc] = MARGINFI_BANKS
  openMarginfiLoan(await world.solana(), wallet)
  world.fault('solana', { on: 'getProgramAccounts', result: [], times: 2 })
  await run(marginfiDeposit(wallet, usdc, 100n * USD))
  const { accounts, positions } = await loadMarginfiView(wallet)
  expect([accounts.length, positions]).toMatchObject([1, [{ amount: 5n * SOL }, { amount: 100n * USD }]])

  const other = await setUp()
  await other.run(marginfiDeposit(other.wallet, sol, 3n * SOL))
  openMarginfiLoan(await other.world.solana(), other.wallet)
  expect((await loadMarginfiView(other.wallet)).positions).toMatchObject([{ amount: 8n * SOL }, {}])
  const before = await readLamports(other.wallet)
  await other.run(marginfiWithdraw(other.wallet, sol, 4n * SOL, false))
  expect((await loadMarginfiView(other.wallet)).positions).toMatchObject([{ amount: 4n * SOL }, {}])
  await other.run(marginfiWithdraw(other.wallet, sol, 4n * SOL, true))
  expect((await readLamports(other.wallet)) - before).toBe(8n * SOL - 10_000n)
})

test('what takes more SOL than it explains, would fail or is too large is not signed', async () => {
  const { wallet, friend, send } = await setUp()
  const paying = (lamports: bigint, times = 1) => ({
    instructions: Array.from({ length: times }, () =>
      systemTransferIx(wallet, friend.solanaAddress, lamports),
    ),
    lamports: SOL,
    computeUnits: 100_000,
  })
  expect(await send(paying(1_009_995_001n))).toMatchObject(refused('This would move 1.0100 SOL'))
  expect(await send(paying(11n * SOL))).toMatchObject(refused('Simulation failed — nothing was signed.'))
  expect(await send(paying(1n, 60))).toMatchObject(refused('too large'))
  expect((await send(paying(1_009_995_000n))).is).toBe('done')
})

test('nothing is sent while an earlier action can still land', async () => {
  const { world, wallet, send } = await setUp()
  await world.mining('solana', false)
  let first: Promise<Outcome> | undefined
  await new Promise<void>((resolve) => {
    first = send(jitoStake(wallet, SOL), ({ step }) => step === 'waiting' && resolve())
  })
  expect(await send(await jitoStake(wallet, 2n * SOL))).toMatchObject(refused('may still go through'))
  expect((await readPayments())[0]).toMatchObject({ payer: wallet, amount: 1, use: 'stake' })
  await world.mining('solana', true)
  expect((await first)?.is).toBe('done')
})

test('of two tabs that deposit at the same moment, one does', async () => {
  const { wallet, send } = await setUp()
  const stake = await jitoStake(wallet, SOL)
  expect(await Promise.all([send(stake), send(stake)])).toMatchObject([
    { is: 'done' },
    refused('may still go through'),
  ])
  expect((await loadJitoView(wallet)).jitoSolRaw).toBe(800_000_000n)
})

test('Jupiter Perps: a long gains what a short loses, and without a price neither is known', async () => {
  const { world, wallet } = await setUp()
  world.price('SOL', 110)
  for (const side of ['long', 'short'] as const) openPerpsPosition(await world.solana(), wallet, 100, side)
  expect(await loadPerpsPositions(wallet)).toMatchObject([
    { side: 'long', symbol: 'SOL', leverage: 5, unrealisedPnlUsd: 100 },
    { side: 'short', collateralSymbol: 'USDC', unrealisedPnlUsd: -100 },
  ])
  world.fault('jupiter-data', { status: 503 })
  expect(await loadPerpsPositions(wallet)).toMatchObject([{ markUsd: null }, { unrealisedPnlUsd: null }])
})
