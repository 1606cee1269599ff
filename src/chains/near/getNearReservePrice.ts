import { NEAR_RESERVE_PRICE_FALLBACK } from '#core/chains/near/nearCosts.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { nearRpcCall } from './nearRpc.ts'

const FRESH_MS = 600_000

let cached: { readonly atMs: number; readonly price: bigint } | undefined

/** In yocto. Gas is prepaid at it, and may burn at a lower one. Never throws. */
export async function getNearReservePrice(fetch?: Fetch): Promise<bigint> {
  if (cached && Date.now() - cached.atMs < FRESH_MS) return cached.price
  try {
    const [config, current] = await Promise.all([
      nearRpcCall('EXPERIMENTAL_protocol_config', { finality: 'final' }, asRecord, fetch),
      nearRpcCall('gas_price', [null], asRecord, fetch),
    ])
    const price = [
      asRecord(config['runtime_config'])['min_gas_purchase_price'],
      config['min_gas_price'],
      current['gas_price'],
    ]
      .map((candidate) => asUnits(asText(candidate)) ?? 0n)
      .reduce((most, candidate) => (candidate > most ? candidate : most), NEAR_RESERVE_PRICE_FALLBACK)
    cached = { atMs: Date.now(), price }
    return price
  } catch {
    return NEAR_RESERVE_PRICE_FALLBACK
  }
}
