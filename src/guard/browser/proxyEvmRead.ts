import { BaseError, RpcRequestError } from 'viem'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ProviderCall } from '#guard/core/routeSiteCall.ts'
import { chainByNumericId } from '#guard/pipeline/chainByNumericId.ts'

import { type DappAnswer, refusal } from './browserPlugin.ts'

/** Passes one of `EVM_READ_METHODS` to the wallet's nodes of that network. Never throws. */
export async function proxyEvmRead(chainId: number, { method, params }: ProviderCall): Promise<DappAnswer> {
  const chain = chainByNumericId(chainId)
  try {
    const result: unknown = chain && (await evmClient(chain).request({ method, params } as never))
    return { result: result ?? null }
  } catch (error) {
    return refusal(4001, nodeReason(error) || 'Request failed')
  }
}

/** Only the node's own words: the client's message names the node's URL, which can hold the person's API key. */
function nodeReason(error: unknown): string | undefined {
  const refused = error instanceof BaseError && error.walk((cause) => cause instanceof RpcRequestError)
  return refused instanceof RpcRequestError ? refused.details : undefined
}
