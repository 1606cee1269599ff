/*
 * Runs `quoteSwapLeg` against scripted service answers, covering retries, the checks on both
 * services and the fallback between them. `ask` queues the answers, so their order has to match
 * the order of requests: for Kyberswap the route, then the build. The vault is switched off
 * throughout, which leaves the market quotes alone to decide the result.
 */
import { expect, test } from 'vitest'

import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { PENDLE_ROUTER } from '#config/deployment/yields.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'

import { quoteSwapLeg } from './quoteSwapLeg.ts'

const [debtToken, collateralToken, router] = [
  `0x${'a'.repeat(40)}`,
  `0x${'b'.repeat(40)}`,
  `0x${'c'.repeat(40)}`,
] as const

const routes = (change = {}) => ({
  code: 0,
  data: {
    routeSummary: {
      tokenIn: debtToken,
      tokenOut: collateralToken,
      amountIn: '100',
      amountOut: '99',
      ...change,
    },
  },
})
/**
 * Its output is 98 where the route says 99, so a result of 98n shows that the build's figure
 * counts.
 */
const built = (change = {}) => ({
  code: 0,
  data: {
    routerAddress: LOOP_CONTRACTS.KYBER_ROUTER,
    amountIn: '100',
    amountOut: '98',
    data: '0x12345678',
    ...change,
  },
})
const pendleRoute = (amount: string, tx = {}) => ({
  outputs: [{ token: collateralToken, amount }],
  tx: { to: PENDLE_ROUTER, data: '0x12345678', ...tx },
})

/** The services answer with these in turn; a number is a status without a body. */
function ask(answers: readonly (object | number | null)[], pt = false) {
  // A copy, since `shift` empties it. What remains tells which answers nobody asked for.
  const left = [...answers]
  const waits: number[] = []
  const fetch = async () => {
    const next = left.shift()
    return typeof next === 'number' ? new Response('', { status: next }) : Response.json(next)
  }
  // Notes each pause without waiting for it.
  const io = { fetch, sleep: async (ms: number) => void waits.push(ms) }
  const leg = { side: 'entry', amountIn: 100n, slippageBps: 50, deadline: 1n } as const
  const ref = { debtToken, collateralToken, router, pt }
  return {
    waits,
    left,
    quote: quoteSwapLeg({ client: lendClient(), io }, ref, { collateralIs4626OfDebt: false }, leg),
  }
}

// The 429, the 503 and the 200 without a body each cost a retry, and the route arrives on the
// fourth request. In the second case four 503s use up the tries, so the route behind them is never
// reached.
test('a busy service is asked four times', async () => {
  const { quote, waits } = ask([429, 503, 200, routes(), built()])
  expect(await quote).toMatchObject({ venue: 'kyber', amountOut: 98n })
  expect(waits).toEqual([700, 1_800, 4_000])
  await expect(ask([503, 503, 503, 503, routes()]).quote).rejects.toThrow('(Kyberswap: server error 503)')
})

// Each message is both the test's title and the text expected in the error. The `null` body has no
// `code`, which ends as no route.
test.each([
  ['No route for this size (Kyberswap: no route).', [null]],
  ['answered for different tokens', [routes({ tokenOut: router })]],
  ['answered for a different amount', [routes({ amountIn: '101' })]],
  ['kyber amountOut: not an integer', [routes({ amountOut: '1e3' })]],
  ['unknown router address', [routes(), built({ routerAddress: router })]],
  ['built a different amount', [routes(), built({ amountIn: '99' })]],
  ['calldata is malformed', [routes(), built({ data: '0x12' })]],
  ['zero output', [routes(), built({ amountOut: '0' })]],
])('Kyberswap is not believed: %s', async (message, answers) => {
  await expect(ask(answers).quote).rejects.toThrow(message)
})

// 300 falls out for its coin value, 200 for its address and `x` for not being an integer. Of 101
// and 102 the larger wins, as a value of `0x0` counts as none.
test('Pendle’s best route that goes to its router and pays no coin wins', async () => {
  const offered = [
    pendleRoute('101'),
    pendleRoute('300', { value: '1' }),
    pendleRoute('200', { to: router }),
    pendleRoute('x'),
    pendleRoute('102', { value: '0x0' }),
  ]
  const answer = (amount: string) => ({ inputs: [{ token: debtToken, amount }], routes: offered })
  expect(await ask([answer('100')], true).quote).toMatchObject({ venue: 'pendle', amountOut: 102n })
  await expect(ask([answer('7')], true).quote).rejects.toThrow('different input')
})

test('Kyberswap stands in when Pendle has no route, not when it is down', async () => {
  expect(await ask([{ routes: [] }, routes(), built()], true).quote).toMatchObject({ venue: 'kyber' })
  // Four 429s exhaust Pendle's tries. The two answers left over prove that Kyberswap wasn't asked.
  const { quote, left } = ask([429, 429, 429, 429, routes(), built()], true)
  await expect(quote).rejects.toMatchObject({ code: 'quote-unavailable', info: { who: 'Pendle' } })
  expect(left).toHaveLength(2)
})
