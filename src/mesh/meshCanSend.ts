import type { ChainDescriptor } from '#core/chains/chains.ts'
import { askHedged } from '#lib/endpoints.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export const MESH_CHAIN = 'monad'
const SILENT_AFTER_MS = 6000

/** False only when the browser says so itself. */
export const isOnline = (): boolean => (globalThis.navigator as Navigator | undefined)?.onLine !== false

type Nodes = Pick<ChainDescriptor, 'id' | 'rpcs'>

/**
 * Whether a payment on this network goes to the relay now, instead of to a node. A Wi-Fi without internet counts as online
 * for the browser, so the nodes are asked too.
 */
export async function meshCanSend({ id, rpcs }: Nodes): Promise<boolean> {
  return id === MESH_CHAIN && !(isOnline() && (await haveAnswer(rpcs)))
}

/** Whatever a node answers: even a refusal has come over the internet. */
function haveAnswer(nodes: Nodes['rpcs']): Promise<boolean> {
  const request = { method: 'POST', body: '{"jsonrpc":"2.0","id":1,"method":"eth_chainId","params":[]}' }
  const headers = { 'content-type': 'application/json' }
  const ask = async (url: string, signal: AbortSignal) => {
    await serviceFetch.node(url, { ...request, headers, signal })
    return true
  }
  return withTimeout(askHedged(nodes, ask), SILENT_AFTER_MS, false)
}
