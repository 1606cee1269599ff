import { toHex } from 'viem'

import type { Service } from '#world/service.ts'
import { assetOf, shareOf, usdOf, type Asset } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS, SERVICE_FEE } from './providers.ts'
import { unsignedTransaction } from './solanaSwaps.ts'

const NO_QUOTE = { message: 'No available quotes for the requested transfer', code: 1002 }

export function lifi({ ground, desk, bridges }: Counter): Service {
  const tokenOf = ({ address, symbol, decimals }: Asset) => ({ address, symbol, decimals })

  async function quote(query: URLSearchParams): Promise<Response> {
    const bps = Math.round(Number(query.get('fee')) * 10_000)
    const deal = await desk(PROVIDERS.lifi, {
      from: assetOf(query.get('fromChain'), query.get('fromToken')),
      to: assetOf(query.get('toChain'), query.get('toToken')),
      amountIn: BigInt(query.get('fromAmount') ?? 0),
      sender: query.get('fromAddress') ?? '',
      recipient: query.get('toAddress') ?? '',
      slippageBps: Math.round(Number(query.get('slippage')) * 10_000),
      fee: bps > 0 ? { bps, recipient: SERVICE_FEE.evm, side: 'input' } : undefined,
    })
    if (!deal) return Response.json(NO_QUOTE, { status: 404 })
    const { from, to, call, instructions = [] } = deal
    const allBps = bps + PROVIDERS.lifi.marginBps
    const fee = shareOf(deal.amountIn, allBps)
    return Response.json({
      type: 'lifi',
      tool: deal.orderId ? 'stargateV2' : call ? 'uniswap' : 'jupiter',
      action: { fromToken: tokenOf(from), toToken: tokenOf(to), fromAmount: String(deal.amountIn) },
      estimate: {
        toAmount: String(deal.amountOut),
        toAmountMin: String(deal.minOut),
        approvalAddress: deal.spender,
        executionDuration: deal.seconds,
        feeCosts: [
          {
            name: 'LIFI Fixed Fee',
            token: tokenOf(from),
            amount: String(fee),
            amountUSD: usdOf(ground.market, from, fee).toFixed(4),
            percentage: String(allBps / 10_000),
            included: true,
          },
        ],
        gasCosts: [{ type: 'SEND', amountUSD: '0.01' }],
      },
      transactionRequest: call
        ? { ...call, value: toHex(BigInt(call.value)) }
        : { data: unsignedTransaction(await ground.solana(), deal.sender, instructions) },
    })
  }

  return ({ path, query }) => {
    if (path === '/v1/quote') return quote(query)
    if (path !== '/v1/status') return undefined
    const { deposit, payout } = bridges.find(query.get('txHash')) ?? {}
    if (!deposit) return Response.json({ status: 'NOT_FOUND' })
    const state = payout
      ? { status: 'DONE', substatus: 'COMPLETED', receiving: { txHash: payout } }
      : { status: 'PENDING', substatus: 'WAIT_DESTINATION_TRANSACTION' }
    return Response.json({ ...state, sending: { txHash: deposit.id } })
  }
}
