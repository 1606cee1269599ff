import type { Ground } from '#world/ground.ts'

import { lessSlippage, openPool } from './openPool.ts'

const CONTRACT = 'osmo10a3k4hvk37cc4hnxctw4p95fhscd2z6h2rmx0aukc6rm8u9qqx9smfsh7u'
const USDC = 'ibc/D189335C6E4A68B513C10AB227BF1C1D38C746766278BA3EEB4FB14124F1D858'

type Trade = Record<'amount_in' | 'amount_out' | 'slippage_tolerance_percent', string> & {
  address_list: [string]
  operations: unknown
}

export function skip(ground: Ground): void {
  const pool = openPool(ground, 'osmosis', { address: CONTRACT, asset: USDC, decimals: 6 })
  ground.service('skip', ({ path, body }) => {
    if (path === '/v2/fungible/msgs') return Response.json({ msgs: [messageOf(JSON.parse(body) as Trade)] })
    if (path !== '/v2/fungible/route') return undefined
    const { amount_in } = JSON.parse(body) as Trade
    return Response.json({
      amount_in,
      amount_out: String(pool.pays(BigInt(amount_in))),
      operations: [{ pool: '1464' }],
    })
  })
}

function messageOf({ address_list: [sender], operations, ...trade }: Trade): object {
  const least = lessSlippage(BigInt(trade.amount_out), Number(trade.slippage_tolerance_percent) / 100)
  const swap_and_action = {
    user_swap: { swap_exact_asset_in: { swap_venue_name: 'osmosis-poolmanager', operations } },
    min_asset: { native: { denom: USDC, amount: String(least) } },
    post_swap_action: { transfer: { to_address: sender } },
    affiliates: [],
  }
  const msg = {
    sender,
    contract: CONTRACT,
    msg: { swap_and_action },
    funds: [{ denom: 'uosmo', amount: trade.amount_in }],
  }
  return {
    multi_chain_msg: {
      chain_id: 'osmosis-1',
      msg_type_url: '/cosmwasm.wasm.v1.MsgExecuteContract',
      msg: JSON.stringify(msg),
    },
  }
}
