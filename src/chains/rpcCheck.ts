import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import type { ChainSearchResult } from './chainDirectory.ts'
import { MULTICALL3 } from '#core/chains/multicall3.ts'
import { isSecureUrl } from '#core/chains/secureUrl.ts'

export interface RpcCheck {
  readonly url: string
  readonly ok: boolean
  /** What the endpoint said it serves. */
  readonly reportedChainId?: number
  readonly multicall3: boolean
  /** Why it isn't ok. */
  readonly error?: string
}

/** Asks an endpoint which network it serves. Never throws. */
export async function verifyRpc(
  url: string,
  chainId: number,
  fetchFn: Fetch = serviceFetch.node,
  timeoutMs = 8000,
): Promise<RpcCheck> {
  const failed = (error: string) => ({ url, ok: false, multicall3: false, error })
  if (!isSecureUrl(url)) return failed('RPC must be https://')
  try {
    const reported = Number.parseInt(await ask(url, 'eth_chainId', [], fetchFn, timeoutMs), 16)
    if (Number.isNaN(reported)) return failed('no chain id')
    if (reported !== chainId) {
      return { ...failed(`serves chain ${reported}, not ${chainId}`), reportedChainId: reported }
    }
    const code = await ask(url, 'eth_getCode', [MULTICALL3, 'latest'], fetchFn, timeoutMs).catch(() => '0x')
    return { url, ok: true, reportedChainId: reported, multicall3: code.length > 2 }
  } catch (error) {
    return failed((error instanceof Error && error.message) || 'unreachable')
  }
}

/** The first endpoint that serves the network; only the first four are tried. */
export async function pickWorkingRpc(
  { rpcs, chainId }: Pick<ChainSearchResult, 'rpcs' | 'chainId'>,
  fetchFn: Fetch = serviceFetch.node,
): Promise<RpcCheck | null> {
  for (const url of rpcs.slice(0, 4)) {
    const check = await verifyRpc(url, chainId, fetchFn)
    if (check.ok) return check
  }
  return null
}

async function ask(
  url: string,
  method: string,
  params: readonly string[],
  fetchFn: Fetch,
  timeoutMs: number,
): Promise<string> {
  const result = await jsonRpc(url, method, params, { fetch: fetchFn, timeoutMs })
  if (typeof result !== 'string') throw new Error('bad response')
  return result
}
