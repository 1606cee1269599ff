import type { Ground } from '#world/ground.ts'

import { lessSlippage, openPool, POOL_FEE } from './openPool.ts'

const PACKAGE = `0x${'af'.repeat(32)}`
const USDC = '0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC'

interface Trade {
  walletAddress: string
  completeRoute: Record<'coinIn' | 'coinOut', { amount: string }>
  slippage: number
}

export function aftermath(ground: Ground): void {
  const pool = openPool(ground, 'sui', { address: PACKAGE, asset: USDC, decimals: 9 })
  ground.service('aftermath', ({ path, body }) => {
    if (path === '/api/router/transactions/trade') return build(JSON.parse(body) as Trade)
    if (path !== '/api/router/trade-route') return undefined
    const { coinInType, coinOutType, coinInAmount = '' } = JSON.parse(body) as Record<string, string>
    if (coinOutType !== USDC) return Response.json({ error: 'No route' }, { status: 400 })
    return Response.json({
      coinIn: { type: coinInType, amount: `${coinInAmount}n` },
      coinOut: { type: coinOutType, amount: `${pool.pays(BigInt(coinInAmount))}n` },
      netTradeFeePercentage: POOL_FEE,
    })
  })
}

async function build({
  walletAddress,
  completeRoute: { coinIn, coinOut },
  slippage,
}: Trade): Promise<Response> {
  const { Transaction } = await import('@mysten/sui/transactions')
  const units = ({ amount }: { amount: string }) => BigInt(amount.slice(0, -1))
  const transaction = new Transaction()
  const [sold] = transaction.splitCoins(transaction.gas, [units(coinIn)])
  const minOut = transaction.pure.u64(lessSlippage(units(coinOut), slippage))
  const bought = transaction.moveCall({ target: `${PACKAGE}::router::swap`, arguments: [sold, minOut] })
  transaction.transferObjects([bought], walletAddress)
  return Response.json(await transaction.toJSON())
}
