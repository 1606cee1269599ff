import type { Service } from '#world/service.ts'
import { assetOf, shareOf } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS } from './providers.ts'

interface SwapBody {
  tokenAmountIn: { address: string; chainId: number; amount: string }
  tokenOut: { address: string; chainId: number }
  from: string
  to: string
  slippage: number
}

export function symbiosis({ desk, bridges }: Counter): Service {
  async function swap({ tokenAmountIn, tokenOut, from, to, slippage }: SwapBody): Promise<Response> {
    const deal = await desk(PROVIDERS.symbiosis, {
      from: assetOf(tokenAmountIn.chainId, tokenAmountIn.address),
      to: assetOf(tokenOut.chainId, tokenOut.address),
      amountIn: BigInt(tokenAmountIn.amount),
      sender: from,
      recipient: to,
      slippageBps: slippage,
    })
    if (!deal) return Response.json({ code: 0, message: 'No route found' }, { status: 400 })
    const output = (amount: bigint) => ({
      ...tokenOut,
      symbol: deal.to.symbol,
      decimals: deal.to.decimals,
      amount: String(amount),
    })
    return Response.json({
      kind: deal.orderId ? 'crosschain-swap' : 'onchain-swap',
      type: 'evm',
      tx: deal.call,
      approveTo: deal.spender,
      tokenAmountOut: output(deal.amountOut),
      tokenAmountOutMin: output(deal.minOut),
      fee: output(deal.orderId ? shareOf(deal.amountOut, PROVIDERS.symbiosis.marginBps) : 0n),
      estimatedTime: deal.seconds,
    })
  }

  return ({ method, path, body }) => {
    if (method === 'POST' && path === '/crosschain/v2/swap') return swap(JSON.parse(body) as SwapBody)
    const hash = /^\/crosschain\/v1\/tx\/\d+\/(\w+)$/.exec(path)?.[1]
    if (!hash) return undefined
    const { deposit, payout } = bridges.find(hash) ?? {}
    if (payout) return Response.json({ status: { code: 0, text: 'Success' }, tx: { hash: payout } })
    return Response.json({ status: deposit ? { code: 1, text: 'Pending' } : { code: -1, text: 'Not found' } })
  }
}
