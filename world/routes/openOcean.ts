import { parseUnits } from 'viem'

import type { Service } from '#world/service.ts'
import { assetOf } from './assets.ts'
import type { Counter } from './counter.ts'
import { PROVIDERS, SERVICE_FEE } from './providers.ts'

const CHAIN_IDS: Readonly<Record<string, number>> = { monad: 143, eth: 1, base: 8453 }

/** The backend's relay of OpenOcean, below /swap. It adds the service fee. Amounts are asked in whole tokens. */
export function openOcean({ desk }: Counter): Service {
  return async ({ path, query }) => {
    const [, slug = '', call] = /^\/oo\/(\w+)\/(gasPrice|swap)$/.exec(path) ?? []
    if (!call) return undefined
    if (call === 'gasPrice') return Response.json({ code: 200, without_decimals: { standard: 2 } })
    const chainId = CHAIN_IDS[slug] ?? null
    const from = assetOf(chainId, query.get('inTokenAddress'))
    const account = query.get('account') ?? ''
    const deal = await desk(PROVIDERS.openOcean, {
      from,
      to: assetOf(chainId, query.get('outTokenAddress')),
      amountIn: parseUnits(query.get('amount') ?? '0', from?.decimals ?? 0),
      sender: account,
      recipient: account,
      slippageBps: Math.round(Number(query.get('slippage')) * 100),
      fee: { bps: SERVICE_FEE.bps, recipient: SERVICE_FEE.evm, side: 'input' },
    })
    if (!deal) return Response.json({ code: 500, error: 'No avail liquidity for the pair' })
    const { symbol, decimals } = deal.to
    const amounts = { outAmount: String(deal.amountOut), minOutAmount: String(deal.minOut) }
    return Response.json({ code: 200, data: { ...deal.call, ...amounts, outToken: { symbol, decimals } } })
  }
}
