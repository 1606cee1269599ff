import type { Service } from '#world/service.ts'
import { assetOf } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS } from './providers.ts'
import { unsignedTransaction } from './solanaSwaps.ts'

const NO_QUOTE = {
  errorCode: 12,
  errorId: 'ERROR_LOW_GIVE_AMOUNT',
  errorMessage: 'No order can be made of this',
}

export function debridge({ ground, desk, bridges }: Counter): Service {
  async function createOrder(query: URLSearchParams): Promise<Response> {
    const recipient = query.get('affiliateFeeRecipient')
    const bps = Math.round(Number(query.get('affiliateFeePercent')) * 100)
    const deal = await desk(PROVIDERS.debridge, {
      from: assetOf(query.get('srcChainId'), query.get('srcChainTokenIn')),
      to: assetOf(query.get('dstChainId'), query.get('dstChainTokenOut')),
      amountIn: BigInt(query.get('srcChainTokenInAmount') ?? 0),
      sender: query.get('senderAddress') ?? '',
      recipient: query.get('dstChainTokenOutRecipient') ?? '',
      slippageBps: 0,
      fee: recipient ? { bps, recipient, side: 'input' } : undefined,
    })
    if (!deal?.orderId) return Response.json(NO_QUOTE, { status: 400 })
    const { from, to, call, instructions = [] } = deal
    const onSolana = async () =>
      Buffer.from(unsignedTransaction(await ground.solana(), deal.sender, instructions), 'base64')
    return Response.json({
      orderId: deal.orderId,
      estimation: {
        srcChainTokenIn: { symbol: from.symbol, decimals: from.decimals, amount: String(deal.amountIn) },
        dstChainTokenOut: { symbol: to.symbol, decimals: to.decimals, amount: String(deal.amountOut) },
        costsDetails: deal.fee
          ? [{ type: 'AffiliateFee', payload: { feeAmount: String(deal.feeAmount) } }]
          : [],
      },
      tx: call
        ? { to: call.to, data: call.data, value: call.value }
        : { data: `0x${(await onSolana()).toString('hex')}` },
      order: { approximateFulfillmentDelay: deal.seconds },
      fixFee: String(deal.nativeFee),
    })
  }

  return ({ path, query }) => {
    if (path === '/v1.0/dln/order/create-tx') return createOrder(query)
    const [, kind, id] = /^\/v1\.0\/dln\/(tx|order)\/(\w+)\/(?:order-ids|status)$/.exec(path) ?? []
    if (!kind) return undefined
    const { orderId, deposit, payout } = bridges.find(id) ?? {}
    if (kind === 'tx') return Response.json({ orderIds: deposit ? [orderId] : [] })
    return Response.json({ orderId: id, status: payout ? 'Fulfilled' : deposit ? 'Created' : 'None' })
  }
}
