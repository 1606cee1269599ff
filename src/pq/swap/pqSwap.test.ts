import 'fake-indexeddb/auto'

import { parseEther } from 'viem'
import { expect, onTestFinished, test } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { FEE_RECIPIENT_EVM, feeOf } from '#core/chains/fees.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { loadPqAccount } from '#pq/account/loadPqAccount.ts'
import { readPqFees } from '#pq/account/readPqFees.ts'
import { pqPrefund } from '#pq/core/pqGas.ts'
import { pqSwapMinReceived } from '#pq/core/pqSwapMaths.ts'
import { readPqToken, readPqTokens } from '#pq/screens/readPqTokens.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { executePqSwapPlan, planPqSwap, type PqSwapPlan } from './planPqSwap.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const { owner, world, gasRises } = pqWorld({ with: ['pqAccounts', 'routes', 'nadFun'] })
const balance = (address: string, token: string) => readTokenBalance(activeChain('monad'), address, token)
const buying = (toToken: string, toDecimals: number) => ({
  fromToken: 'native',
  toToken,
  fromDecimals: 18,
  toDecimals,
  amountRaw: parseEther('10'),
  slippageBps: 100,
})

const leastOf = ({ quote, request }: PqSwapPlan) => pqSwapMinReceived(quote, request.slippageBps)

test('a new account swaps MON and back, and gets at least what was promised', async () => {
  const me = await owner(0)
  const plan = await planPqSwap(me, buying(USDC, 6))
  expect(await executePqSwapPlan(plan, me)).toMatchObject({ is: 'done' })
  const bought = await balance(me.address, USDC)
  expect(bought).toBeGreaterThanOrEqual(leastOf(plan))

  const back = { ...buying('native', 18), fromToken: USDC, fromDecimals: 6, amountRaw: bought }
  const sale = await planPqSwap(me, back)
  const before = await loadPqAccount(me)
  const sold = await executePqSwapPlan(sale, me)
  if (sold.is !== 'done') throw sold.error
  const after = await loadPqAccount(me)
  const gained = after.balance + after.deposit + (sold.costWei ?? 0n) - before.balance - before.deposit
  expect(gained).toBeGreaterThanOrEqual(leastOf(sale))
  expect(sold.costWei).toBeLessThanOrEqual(pqPrefund(sale.pin.callGas, sale.pin.maxFee, 'monad'))
  expect(await balance(me.address, USDC)).toBe(0n)
})

test('a token without a pool is bought on its curve, with the service fee in the same batch', async () => {
  const me = await owner(0)
  const { GLOW } = world().feature('nadFun').tokens
  const fees = await balance(FEE_RECIPIENT_EVM, 'native')
  // As the form reads it.
  await readPqToken('monad', me.address, GLOW)
  const plan = await planPqSwap(me, buying(GLOW, 18))
  expect(plan.quote.provider).toBe('nad.fun')
  expect(await executePqSwapPlan(plan, me)).toMatchObject({ is: 'done' })
  expect(await balance(me.address, GLOW)).toBeGreaterThanOrEqual(leastOf(plan))
  expect((await balance(FEE_RECIPIENT_EVM, 'native')) - fees).toBe(feeOf(parseEther('10')))
  expect(await readPqTokens('monad', me.address)).toContainEqual(
    expect.objectContaining({ address: GLOW, raw: await balance(me.address, GLOW) }),
  )
  // No answer doesn't mean that there are none.
  const end = world().fault('monad', { ...FAULTS.busy, on: 'eth_call', times: 1000 })
  await expect(readPqTokens('monad', me.address).finally(end)).rejects.toThrow('503')
})

test('no node’s word changes the decimals of a coin that the wallet knows', async () => {
  const me = await owner(0)
  const engine = await world().evm('monad')
  const code = await engine.ask<Hex>('eth_getCode', [USDC, 'latest'])
  // Answers 18 to everything.
  await engine.ask('anvil_setCode', [USDC, '0x601260005260206000f3'])
  onTestFinished(() => engine.ask('anvil_setCode', [USDC, code]))
  expect(await readPqToken('monad', me.address, USDC)).toMatchObject({ symbol: 'USDC', decimals: 6 })
})

test('nothing is signed for an old plan, nor for one that would deliver too little', async () => {
  const me = await owner(1)
  const plan = await planPqSwap(me, buying(USDC, 6))
  const refusals = [
    [{ ...plan, atMs: plan.atMs - 45_001 }, 'That quote expired.'],
    [{ ...plan, calls: plan.calls.filter(({ value }) => value === 0n) }, 'This would fail on chain'],
    [{ ...plan, pin: { ...plan.pin, maxFee: 1n } }, 'Gas rose after the quote'],
    [{ ...plan, pin: { ...plan.pin, callGas: 1n } }, 'more gas than quoted'],
  ] as const
  for (const [changed, message] of refusals)
    expect(await executePqSwapPlan(changed, me)).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringContaining(message) as string },
    })
  expect(await loadPqAccount(me)).toMatchObject({ deployed: false, balance: parseEther('50') })
})

test('all that the form calls available can be swapped and sold again, while gas gets a little dearer', async () => {
  const me = await owner(1)
  const { GLOW } = world().feature('nadFun').tokens
  const swap = async (request: Parameters<typeof planPqSwap>[1]) => {
    const plan = await planPqSwap(me, request)
    const outcome = await executePqSwapPlan(plan, me).finally(gasRises())
    if (outcome.is !== 'done') throw outcome.error
    expect(outcome.costWei).toBeLessThanOrEqual(pqPrefund(plan.pin.callGas, plan.pin.maxFee, 'monad'))
  }
  const { swappable } = await readPqFees(await loadPqAccount(me))
  expect(swappable).toBeGreaterThan(parseEther('49'))
  await swap({ ...buying(GLOW, 18), amountRaw: swappable })
  // What the account has left is less than the service fee, which the sale itself brings in.
  const amountRaw = await balance(me.address, GLOW)
  await swap({ ...buying('native', 18), fromToken: GLOW, amountRaw })
  expect(await balance(me.address, GLOW)).toBe(0n)
})
