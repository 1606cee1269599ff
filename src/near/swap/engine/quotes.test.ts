import { describe, expect, test } from 'vitest'

import { NEAR_USDC, NEAR_USDT, WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { MOTH, onNear, OWL, yocto } from '#near/testing/onNear.ts'
import { Panic } from '#world/coins/journal.ts'
import { DCL } from '#world/nearDefi/dcl.ts'

import { checkDclPath } from './checkDclPath.ts'
import { quoteNearSwap, wnearValueOf } from './quoteNearSwap.ts'
import { checkRheaRoute, quoteRhea } from './quoteRhea.ts'

describe('the smart router’s answer', () => {
  const request = { tokenIn: 'a', tokenOut: 'c', amountIn: 1000n, slippageBps: 100 }
  const pool = (token_in: string, token_out: string, min_amount_out = '0', pool_id: unknown = 7) => ({
    pool_id,
    token_in,
    token_out,
    min_amount_out,
  })
  const reply = (second: object) => ({
    result_code: 0,
    result_data: {
      amount_out: '10000',
      routes: [
        { pools: [pool('a', 'b'), pool('b', 'c', '5898')], amount_in: '600', min_amount_out: '5898' },
        { pools: [pool('a', 'c', '4000')], amount_in: '400', min_amount_out: '4000', ...second },
      ],
    },
  })

  test('may lose one unit of its minimum for each path', () => {
    const route = checkRheaRoute(reply({}), request)
    expect(route).toMatchObject({ amountOut: 10_000n, minAmountOut: 9898n, paths: 2 })
    expect(route?.hops.map((hop) => `${hop.amount_in}/${hop.min_amount_out}`)).toEqual([
      '600/0',
      '0/5898',
      '400/4000',
    ])
  })

  test.each<[object, string]>([
    [{ pools: [] }, 'empty path'],
    [{ pools: [pool('a', 'x', '4000')] }, 'between the two tokens'],
    [{ pools: [pool('a', 'b'), pool('x', 'c', '4000')] }, 'a gap'],
    [{ amount_in: 'many' }, 'without an amount'],
    [{ pools: [pool('a', 'c', '1')] }, 'not the one on its last hop'],
    [{ pools: [pool('a', 'c', '4000', '7e1')] }, 'not a number'],
    [{ amount_in: '399' }, 'do not add up'],
    [{ pools: [pool('a', 'c', '3999')], min_amount_out: '3999' }, 'weaker minimum'],
  ])('%j is refused: %s', (change, why) => {
    expect(() => checkRheaRoute(reply(change), request)).toThrow(why)
  })

  test('is no route after an HTTP error, and a refusal when it is plain text', async () => {
    const answering = (response: Response) => quoteRhea(request, async () => response)
    expect(await answering(new Response('', { status: 502 }))).toBeUndefined()
    await expect(answering(new Response('Too many requests'))).rejects.toThrow('Too many requests')
    await expect(quoteRhea({ ...request, slippageBps: 5000 })).rejects.toThrow('between 0 and 50%')
  })
})

test.each([
  [['a|b|100', 'b|c|100', 'c|d|100', 'd|z|100'], 'one to three'],
  [['a|z|100', 'a|z|100'], 'repeats'],
  [['a|z|0100'], 'names a pool'],
  [['a|b|100', 'c|z|100'], 'a gap'],
  [['a|b|100'], "doesn't end"],
])('the DCL path %j is refused', (path, why) => {
  expect(() => checkDclPath(path, 'a', 'z')).toThrow(why)
})

test.each([
  ['near', NEAR_USDT, 'input', 'native', 'Rhea · 1 path · 2 hops'],
  [NEAR_USDC, 'near', 'output', 'native', 'Rhea · 1 path · 1 hop'],
  [WRAP_NEAR, OWL, 'input', WRAP_NEAR, 'Rhea DCL · JustHoot pool (1% fee) · 2% token tax'],
  [OWL, NEAR_USDC, 'output', NEAR_USDC, 'Rhea DCL · JustHoot pool (1% fee) · 2 hops · 2% token tax'],
  [OWL, MOTH, 'near-value', 'native', 'Rhea DCL · JustHoot pool (1% fee) · 3 hops · 2% + 1% token taxes'],
])('%s for %s takes the fee on its %s', async (from, to, mode, token, label) => {
  await onNear()
  const amountRaw = from === NEAR_USDC ? 10n ** 7n : 10n ** 23n
  const quote = await quoteNearSwap({ from, to, amountRaw, slippageBps: 100 })
  expect(quote).toMatchObject({ mode, label, fee: { token } })
  expect(quote?.route.amountIn).toBe(mode === 'input' ? (amountRaw * 996n) / 1000n : amountRaw)
})

test('a pool too thin for the whole sale gives a scaled value, and one that buys nothing gives none', async () => {
  const { defi } = await onNear()
  const quoteUpTo = (most: bigint) =>
    defi.near.deploy(DCL, {
      views: {
        quote: ({ input_amount }: { input_amount: string }) => {
          if (BigInt(input_amount) > most) throw new Panic('E203: liquidity not enough')
          return { amount: String(yocto('0.01')) }
        },
      },
    })
  quoteUpTo(100n)
  expect(await wnearValueOf(OWL, 10_000n)).toEqual({ back: yocto('1'), scaled: true })
  quoteUpTo(0n)
  expect(await wnearValueOf(OWL, 10_000n)).toBeUndefined()
})
