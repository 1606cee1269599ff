import { encodeFunctionData, parseAbi } from 'viem'

import type { Ground } from '#world/ground.ts'

import { lessSlippage, openPool, POOL_FEE } from './openPool.ts'

const TRON = 728126428
const ROUTER = 'TKzxdSv2FZKQrEqkKVgp5DcwEXBEKMg2Ax'
const USDT = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const abi = parseAbi(['function swap(address receiver, uint256 minOut)'])

type Quote = Record<'user' | 'recipient' | 'amount' | 'slippageTolerance', string> & { originChainId: number }

/** Relay's other chains are the feature `routes`. */
export function relayOnTron(ground: Ground): void {
  const pool = openPool(ground, 'tron', { address: ROUTER, asset: USDT, decimals: 6 })
  ground.service('relay', async ({ path, body }) => {
    const asked = path === '/quote' ? (JSON.parse(body) as Quote) : undefined
    if (asked?.originChainId !== TRON) return undefined
    const { toHex } = (await import('tronweb')).utils.address
    const out = pool.pays(BigInt(asked.amount))
    const args = [
      `0x${toHex(asked.recipient).slice(2).toLowerCase()}`,
      lessSlippage(out, Number(asked.slippageTolerance) / 10_000),
    ] as const
    const parameter = {
      owner_address: toHex(asked.user),
      contract_address: toHex(ROUTER),
      call_value: Number(asked.amount),
      data: encodeFunctionData({ abi, args }).slice(2),
    }
    return Response.json({
      steps: [
        { id: 'swap', kind: 'transaction', items: [{ data: { type: 'TriggerSmartContract', parameter } }] },
      ],
      details: { currencyOut: { amount: String(out) }, totalImpact: { percent: String(-POOL_FEE * 100) } },
    })
  })
}
