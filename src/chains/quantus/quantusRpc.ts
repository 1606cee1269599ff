import { askSoon } from '#chains/askNewest.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { asText } from '#lib/asValue.ts'
import { askInTurn, silentLast } from '#lib/endpoints.ts'
import { JsonRpcError, jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

/** Asks the nodes in turn. A node's error answer is final: every other one would repeat it. */
export function quantusRpc(method: string, params: readonly unknown[], fetch?: Fetch): Promise<unknown> {
  const ask = (node: string) => askQuantusNode(node, method, params, fetch)
  const isFinal = (error: unknown) => error instanceof ServiceRefusal
  return askSoon(silentLast(quantus.nodes), (order) => askInTurn(order, ask, { isFinal }))
}

/** An error answer is thrown as a `ServiceRefusal` with the node's most exact words. */
export async function askQuantusNode(
  node: string,
  method: string,
  params: readonly unknown[],
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  try {
    return await jsonRpc(node, method, params, { fetch })
  } catch (error) {
    if (!(error instanceof JsonRpcError)) throw error
    const { data, message } = error.details
    throw new ServiceRefusal('Quantus', asText(data) || asText(message) || 'Quantus RPC error')
  }
}
