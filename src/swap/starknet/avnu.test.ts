/*
 * Runs quoting and building of Starknet swaps against canned answers instead of the network. A
 * quote goes through avnuQuote, and the calls made here then go through avnuBuild, which holds
 * them against that quote. The refusal tables depart from the honest answer and expect the message
 * of the rule that was broken.
 */
import { CallData, cairo } from 'starknet'
import { expect, test } from 'vitest'

import { FEE_RECIPIENT_STARKNET } from '#core/chains/fees.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { avnuBuild, avnuQuote } from './avnu.ts'
import { AVNU_EXCHANGE, avnuMinimumOut } from './checkAvnuCalls.ts'

/**
 * The amount is above 128 bits so that both halves of a u256 count: low is 5 and high is 1.
 */
const request = { sellToken: '0x0A', buyToken: '0xb', sellAmount: 2n ** 128n + 5n, taker: '0x77' }
/**
 * The same values as in the request, spelled differently: '10' is 0x0A in decimal and '0x00b' is
 * padded. Matching must go by number, not by text.
 */
const QUOTE = {
  quoteId: 'q',
  sellTokenAddress: '10',
  buyTokenAddress: '0x00b',
  sellAmount: `0x${request.sellAmount.toString(16)}`,
  buyAmount: '0xf4240',
  integratorFeesBps: '0x28',
  routes: [{ name: 'Ekubo' }, {}],
}
const saying =
  (answer: unknown, status = 200): Fetch =>
  async () =>
    Response.json(answer, { status })

/** The calls as Starknet's own library encodes them. */
function calls(swap: object = {}, approve: object = {}, contractAddress: string = AVNU_EXCHANGE) {
  const amount = cairo.uint256(request.sellAmount)
  const fields = {
    sell: '0xa',
    amount,
    buy: '0xb',
    expected: cairo.uint256(1_000_000),
    minimum: cairo.uint256(989_500),
    beneficiary: '0x77',
    feeBps: 40,
    feeRecipient: FEE_RECIPIENT_STARKNET,
  }
  return [
    {
      contractAddress: '0xa',
      entrypoint: 'approve',
      calldata: CallData.toHex({ spender: AVNU_EXCHANGE, amount, ...approve }),
    },
    { contractAddress, entrypoint: 'multi_route_swap', calldata: CallData.compile({ ...fields, ...swap }) },
  ]
}
/**
 * Every case takes the honest quote first, so a refusal here comes from the build step.
 */
const build = async (built: unknown, slippage = 0.01) =>
  avnuBuild(await avnuQuote(request, saying([QUOTE])), request.taker, slippage, saying({ calls: built }))

test('an honest quote is built into calls', async () => {
  expect(await avnuQuote(request, saying([QUOTE]))).toMatchObject({
    buyAmount: 1_000_000n,
    routes: ['Ekubo', '?'],
  })
  // At 1% slippage the limit is 9900 - 5 = 9895 basis points, and 1,000,000 * 9895 / 10,000 =
  // 989,500. The minimum sits exactly on the limit and passes; 989,499 is refused below.
  expect(avnuMinimumOut(await build(calls()))).toBe(989_500n)
  // The swap may come without an approval, and a slippage of exactly 0.2 is still allowed.
  expect(await build(calls().slice(1), 0.2)).toHaveLength(1)
})

test.each([
  [saying([{ ...QUOTE, integratorFeesBps: '0x0' }]), "Refusing a quote without ZELVAR's fee"],
  [saying([{ ...QUOTE, sellAmount: '0x5' }]), 'AVNU answered for a different trade'],
  [saying([]), 'No route for this pair'],
  [saying({ messages: ['Insufficient liquidity'] }, 400), 'No route for this pair'],
  [saying({}, 503), 'AVNU quote failed (503)'],
])('a quote is refused (%#)', async (fetch, refusal) => {
  await expect(avnuQuote(request, fetch)).rejects.toThrow(refusal)
})

test.each([
  [[...calls(), ...calls()], 'Unexpected swap transaction'],
  [calls({}, {}, '0x666'), 'Unexpected swap contract'],
  [calls({ amount: cairo.uint256(5) }), "doesn't match the quote"],
  [calls({ buy: '0xc' }), "doesn't match the quote"],
  [calls({ beneficiary: '0x78' }), 'pays someone else'],
  [calls({ feeBps: 39 }), "without ZELVAR's fee"],
  [calls({ feeRecipient: '0x78' }), "without ZELVAR's fee"],
  [calls({ minimum: cairo.uint256(989_499) }), 'below your slippage limit'],
  [calls({}, { amount: cairo.uint256(request.sellAmount + 1n) }), 'Unexpected approval'],
  [calls({}, { spender: '0x78' }), 'Unexpected approval'],
])('built calls are refused (%#)', async (built, refusal) => {
  await expect(build(built)).rejects.toThrow(refusal)
})

test('nothing is asked without a fee wallet or with a wild slippage', async () => {
  // This fetch would fail with 'asked', so getting the other message proves that the check runs
  // before any request.
  await expect(avnuQuote(request, () => Promise.reject(new Error('asked')), '')).rejects.toThrow(
    'switched off',
  )
  await expect(build(calls(), 0.25)).rejects.toThrow('between 0 and 20%')
})
