/*
 * Runs Starknet trades end to end against a simulated world: quote, prepare, execute, then read
 * the balances back. Each test calls setUp for a fresh wallet holding 100 STRK, at 0.125 for STRK
 * and 1 for USDC. Its plan helper chains the quote and the preparation at 100 basis points, so an
 * error from either step rejects the same promise.
 */
import { expect, test } from 'vitest'

import { executeStarknetPlan } from '#chains/starknet/executeStarknetPlan.ts'
import { getStarknetTokenBalance } from '#chains/starknet/starknetReads.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { FEE_RECIPIENT_STARKNET } from '#core/chains/fees.ts'
import { STARKNET_TOKENS, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { UNLISTED_TOKEN } from '#world/coins/starknet.ts'

import { prepareStarknetTrade, quoteStarknetTrade } from './starknetTrade.ts'

const { STRK, USDC } = STARKNET_TOKENS

async function setUp() {
  const { world, account, payer } = await phraseWallet({ with: ['avnu'] })
  world.price('STRK', 0.125)
  world.price('USDC', 1)
  await world.fund('starknet', account.starknetAddress, '100')
  const plan = async (sell: StarknetToken, buy: StarknetToken, amount: string) =>
    prepareStarknetTrade(payer, await quoteStarknetTrade(payer, sell, buy, amount), 100)
  const usdcOf = (owner = account.starknetAddress) =>
    getStarknetTokenBalance(USDC.address, owner, world.fetch)
  return { world, plan, usdcOf }
}

// The world's node hashes and verifies the multicall with starknet.js.
test('a first trade deploys the account, and pays the fee in what is bought', async () => {
  const { plan, usdcOf } = await setUp()
  const prepared = await plan(STRK, USDC, '80')
  // 80 STRK at 0.125 is worth 10 USDC, or 10_000_000 raw units. The buyer gets 9_945_000 and the
  // fee recipient 40_000; 1% slippage off the buyer's part leaves the minimum of 9_845_550.
  expect(prepared).toMatchObject({ activates: true, minOutRaw: 9_845_550n, strkOut: 80n * 10n ** 18n })
  expect((await executeStarknetPlan(prepared)).is).toBe('done')
  expect([await usdcOf(), await usdcOf(FEE_RECIPIENT_STARKNET)]).toEqual([9_945_000n, 40_000n])
  // The first trade deployed the account, so this plan no longer activates it, and selling USDC
  // sends out no STRK.
  expect(await plan(USDC, STRK, '9.945')).toMatchObject({ activates: false, strkOut: 0n })
})

test('a price that moves past the slippage buys nothing', async () => {
  const { world, plan, usdcOf } = await setUp()
  // This small trade goes through first and leaves 994_500 raw USDC, the balance that must be
  // unchanged after the revert.
  await executeStarknetPlan(await plan(STRK, USDC, '8'))
  const prepared = await plan(STRK, USDC, '80')
  // From 0.125 to 0.12 is a 4% fall, more than the 1% the prepared calls tolerate.
  world.price('STRK', 0.12)
  expect((await executeStarknetPlan(prepared)).is).toBe('reverted')
  expect(await usdcOf()).toBe(994_500n)
})

// Selling exactly 100 passes the quote's balance check, which refuses only larger amounts, and
// fails later because nothing would remain for the network fee.
test.each([
  ['100', /Keep 0.0192 STRK/],
  ['100.1', /don’t have that much STRK/],
  ['0', /greater than zero/],
])('selling %s of 100 STRK is refused', async (amount, why) => {
  const { plan } = await setUp()
  await expect(plan(STRK, USDC, amount)).rejects.toThrow(why)
})

test('a token whose list counts its units otherwise than its contract isn’t traded', async () => {
  const { plan } = await setUp()
  // Real USDC details are put on another contract's address, so the listed decimals disagree with
  // the contract. Both directions are tried because the quote checks the sold and the bought
  // token.
  const misread = { ...USDC, address: UNLISTED_TOKEN.asset, decimals: 6 }
  await expect(plan(misread, STRK, '1')).rejects.toThrow('may be wrong')
  await expect(plan(STRK, misread, '1')).rejects.toThrow('may be wrong')
})
