import { parseUnits, toHex } from 'viem'

import type { Service } from '#world/service.ts'
import { assetOf } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS } from './providers.ts'

/** The backend's relay of Monorail, below /swap. Amounts are asked in whole tokens. */
export function monorail({ desk }: Counter): Service {
  return async ({ path, query }) => {
    if (path !== '/monorail/quote') return undefined
    const from = assetOf(143, query.get('from'))
    const sender = query.get('sender') ?? ''
    const deal = await desk(PROVIDERS.monorail, {
      from,
      to: assetOf(143, query.get('to')),
      amountIn: parseUnits(query.get('amount') ?? '0', from?.decimals ?? 0),
      sender,
      recipient: query.get('destination') ?? sender,
      slippageBps: Number(query.get('max_slippage')),
    })
    if (!deal?.call) return Response.json({ message: 'no valid routes found' }, { status: 400 })
    const { to, data, value } = deal.call
    return Response.json({
      output: String(deal.amountOut),
      min_output: String(deal.minOut),
      routes: [
        [{ from_symbol: deal.from.symbol, to_symbol: deal.to.symbol, splits: [{ protocol: 'uniswap-v2' }] }],
      ],
      transaction: { to, data, value: toHex(BigInt(value)) },
    })
  }
}
