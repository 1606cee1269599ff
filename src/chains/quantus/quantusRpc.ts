import { askSoon } from '#chains/askNewest.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { asText } from '#lib/asValue.ts'
import { askInTurn, silentLast } from '#lib/endpoints.ts'
import { JsonRpcError, jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

/** Asks the nodes in turn. What the chain has against a call is final: every other node would repeat it. */
export function quantusRpc(method: string, params: readonly unknown[], fetch?: Fetch): Promise<unknown> {
  const ask = (node: string) => askQuantusNode(node, method, params, fetch)
  const isFinal = (error: unknown) => error instanceof ServiceRefusal
  return askSoon(silentLast(quantus.nodes), (order) => askInTurn(order, ask, { isFinal }))
}

/** The chain's error answer is thrown as a `ServiceRefusal` with the node's most exact words. */
export async function askQuantusNode(
  node: string,
  method: string,
  params: readonly unknown[],
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  try {
    return await jsonRpc(node, method, params, { fetch })
  } catch (error) {
    // Codes below 0 are about the node, as for too many requests.
    if (!(error instanceof JsonRpcError) || (error.code ?? 0) < 0) throw error
    const { data, message } = error.details
    throw new ServiceRefusal('Quantus', asText(data) || asText(message) || 'Quantus RPC error')
  }
}
