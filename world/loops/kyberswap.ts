/*
 * Answers swap requests in two steps with the help of a router contract placed on the local chain.
 * `routes` has the contract quote an amount, and `build` turns that quote into calldata for
 * `swap`, without quoting again. The placed router is also returned to the code that sets up
 * loops.
 */
import { type Address, encodeFunctionData } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { onMonad } from '#world/lending/onMonad.ts'
import { PRICE_BOARD } from '#world/lending/priceBoard.ts'

const ROUTER = '0x6131B5fae19EA4f9D964eAc0408E4408b66337b5'

interface Build {
  routeSummary: { tokenIn: Address; tokenOut: Address; amountIn: string; amountOut: string }
  recipient: Address
  slippageTolerance: number
  deadline: number
}

/** Kyberswap's aggregator API on Monad, for every token that the price board knows. */
export async function kyberswap(ground: Ground) {
  const artifact = contract('loops/KyberRouter')
  const router = await onMonad(ground, (engine) => place(engine, ROUTER, artifact, [PRICE_BOARD]))
  const success = (data: object) =>
    Response.json({ code: 0, message: 'successfully', data: { ...data, routerAddress: ROUTER } })

  async function routes(query: URLSearchParams) {
    // Waits for the chain's engine before `router()` is called.
    await ground.evm('monad').engine()
    const [tokenIn, tokenOut, amountIn] = ['tokenIn', 'tokenOut', 'amountIn'].map((key) =>
      (query.get(key) ?? '').toLowerCase(),
    )
    const amountOut = await router()
      .read<bigint>('quote', [tokenIn, amountIn, tokenOut])
      .catch(() => undefined)
    // A failed quote and a quote of zero end alike here, with status 400, because `0n` is falsy.
    if (!amountOut) return Response.json({ code: 4008, message: 'route not found' }, { status: 400 })
    return success({ routeSummary: { tokenIn, tokenOut, amountIn, amountOut: String(amountOut) } })
  }

  function build({ routeSummary, recipient, slippageTolerance, deadline }: Build) {
    const { tokenIn, tokenOut, amountIn, amountOut } = routeSummary
    // Basis points, rounded down: 999 out with a tolerance of 50 gives 999 × 9,950 / 10,000 = 994.
    // The tolerance has to be a whole number, as `BigInt` throws on a fraction.
    const minOut = (BigInt(amountOut) * BigInt(10_000 - slippageTolerance)) / 10_000n
    const args = [tokenIn, amountIn, tokenOut, minOut, recipient, deadline]
    const data = encodeFunctionData({ abi: artifact.abi, functionName: 'swap', args })
    return success({ amountIn, amountOut, data })
  }

  ground.service('kyberswap', ({ path, query, body }) => {
    if (path === '/monad/api/v1/routes') return routes(query)
    return path === '/monad/api/v1/route/build' ? build(JSON.parse(body) as Build) : undefined
  })
  return router
}
