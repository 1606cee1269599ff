import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'

import { effectiveNetworks, type NetworkSettings } from './networks.ts'

const TIMEOUT_MS = 5000

/**
 * The chain id that a node reports, if it isn't that of the network it is meant for: such a node shows balances that
 * aren't there. Nothing for a node that is silent just now, and for what has no chain id, such as Solana.
 */
export async function otherNetwork(
  settings: NetworkSettings,
  id: string,
  url: string,
): Promise<number | undefined> {
  const network = effectiveNetworks(settings).find((one) => one.id === id)
  if (!url || !network?.chainId || network.unverified) return undefined
  const answer = await jsonRpc(url, 'eth_chainId', [], {
    fetch: serviceFetch.node,
    timeoutMs: TIMEOUT_MS,
  }).catch(() => undefined)
  const served = typeof answer === 'string' ? Number.parseInt(answer, 16) : Number.NaN
  return Number.isNaN(served) || served === network.chainId ? undefined : served
}
