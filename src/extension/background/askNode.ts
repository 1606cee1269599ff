import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Reply } from '#extension/messages.ts'
import { askInTurn } from '#lib/endpoints.ts'
import { JsonRpcError, jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

const isRevert = (error: unknown) => error instanceof JsonRpcError && /revert/i.test(error.message)

/** A site's read. It gets a node's own refusal, with the revert data; other errors can name an endpoint and its key. */
export async function askNode(
  chain: ChainDescriptor,
  method: string,
  params: readonly unknown[],
  fetch: Fetch = serviceFetch.node,
): Promise<Reply> {
  try {
    const ask = (url: string) => jsonRpc(url, method, params, { fetch })
    return { result: (await askInTurn(chain.rpcs, ask, { isFinal: isRevert })) ?? null }
  } catch (error) {
    return error instanceof JsonRpcError
      ? { error: { code: error.code ?? -32603, message: error.message, data: error.details['data'] } }
      : { error: { code: -32603, message: 'No node of that network answered.' } }
  }
}
