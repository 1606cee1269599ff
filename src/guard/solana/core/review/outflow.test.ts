// What no program of the world does: two pools in one swap, and tokens that a market burns for itself.

import { createHash } from 'node:crypto'

import { getBurnInstruction, getTransferInstruction } from '@solana-program/token'
import { type Address, type Instruction, createNoopSigner } from '@solana/kit'
import { expect, test } from 'vitest'

import { kamino } from '#config/deployment/solanaYield.ts'
import { USDC, USDT, someone, u32, u64 } from '#guard/solana/testing/transactions.ts'

import { outflowOf } from './outflow.ts'

const [me, dollars, tethers, pool, thief] = [someone(), someone(), someone(), someone(), someone()]
const ASSETS = new Map([
  [me, 'native'],
  [dollars, USDC],
  [tethers, USDT],
])
const JUPITER = 'JUP6LkbZbjS1jKKwapdHNy74zcZ3tLUZoi5QNyVTaV4'
const ORCA = 'whirLbMiicVdio4qvUfM5KAg6Ct8VwpYzGff3uctyCc'

const inner = ({ programAddress, accounts = [], data = [] as never }: Instruction) => ({
  programId: programAddress,
  accounts: accounts.map(({ address }) => address),
  data: Uint8Array.from(data),
})
const pays = (source: Address, destination: Address, amount: bigint) =>
  inner(getTransferInstruction({ source, destination, authority: createNoopSigner(me), amount }))
const burns = inner(
  getBurnInstruction({ account: pool, mint: USDC, authority: createNoopSigner(pool), amount: 9n }),
)
const calls = (programId: string, name: string, accounts: string[], ...data: number[]) => ({
  programId,
  accounts,
  data: Uint8Array.from([...createHash('sha256').update(`global:${name}`).digest().subarray(0, 8), ...data]),
})
const takes = (...run: Parameters<typeof outflowOf>[2][number]) => {
  const { leaves, takes: most } = outflowOf(me, ASSETS, [run], 0n, [])
  const plain = (amounts: typeof most) =>
    amounts && Object.fromEntries([...amounts].filter(([, one]) => one > 0n))
  return [plain(leaves), plain(most)]
}

test('what one pool pays and the next takes counts once', () => {
  const swap = calls(
    ORCA,
    'two_hop_swap',
    [ORCA, me, pool, pool, dollars, pool, tethers],
    ...u64(60n),
    ...u64(1n),
    1,
    1,
  )
  const hops = [pays(dollars, pool, 50n), pays(pool, tethers, 49n), pays(tethers, pool, 49n)]
  expect(takes(swap, ...hops)).toEqual([{ [USDC]: 50n }, { [USDC]: 60n }])
  expect(takes(swap, ...hops, pays(tethers, thief, 7n))).toEqual([
    { [USDC]: 50n, [USDT]: 7n },
    { [USDC]: 60n, [USDT]: 7n },
  ])
})

test('an exact output at Jupiter costs what was quoted, and the slippage', () => {
  const data = [1, ...u32(1), 7, 100, 0, 1, ...u64(9n), ...u64(100n), 44, 1, 0]
  const swap = calls(JUPITER, 'shared_accounts_exact_out_route', [pool, pool, me, dollars], ...data)
  expect(takes(swap, pays(dollars, pool, 90n))).toEqual([{ [USDC]: 90n }, { [USDC]: 104n }])
  const unread = calls(JUPITER, 'set_token_ledger', [pool, pool, me, dollars])
  expect(takes(unread)).toEqual([{}, undefined])
})

test('a market may burn its own tokens, and pay nobody but the wallet', () => {
  const name = 'withdraw_obligation_collateral_and_redeem_reserve_collateral'
  const withdrawal = calls(kamino.program, name, [me])
  expect(takes(withdrawal, burns, pays(pool, dollars, 9n))).toEqual([{}, {}])
  expect(takes(withdrawal, burns, pays(pool, thief, 9n))).toEqual([{}, undefined])
})

test('a repayment at Kamino may be of a debt that is not the wallet’s, and that grows', () => {
  const repayment = calls(kamino.program, 'repay_obligation_liquidity', [me], ...u64(2n ** 64n - 1n))
  expect(takes(repayment, pays(dollars, pool, 1n))).toEqual([{ [USDC]: 1n }, undefined])
})
