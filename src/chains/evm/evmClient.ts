import {
  type Chain,
  type Client,
  type FallbackTransport,
  type HttpTransport,
  TimeoutError,
  createClient,
  defineChain,
  fallback,
  http,
} from 'viem'

import {
  askSoon,
  COMPARE_MS,
  compareNodes,
  findStopped,
  hasOwnNode,
  type NewestBlock,
  STOPPED_MS,
} from '#chains/askNewest.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { asRecord } from '#lib/asValue.ts'
import { noteSilence, silentLast } from '#lib/endpoints.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { withTimeout } from '#lib/withTimeout.ts'

/** Reads and sends through the functions of `viem/actions`: `getBalance(evmClient(chain), { address })`. */
export type EvmClient = Client<FallbackTransport, Chain>

const TIMEOUT_MS = 8000
/** Contract reads that are asked for within this time travel as one. */
const BUNDLE_MS = 16

/** By network and endpoint list, so that a changed list gets a client of its own. */
export const evmClientCache = new Map<string, EvmClient>()

export function evmClientKey(chain: ChainDescriptor, extraRpcs: readonly string[] = []): string {
  return `${chain.id}:${extraRpcs.join(',')}:${chain.rpcs.join(',')}`
}

/** The extra ones come first. */
export function evmClient(chain: ChainDescriptor, extraRpcs: readonly string[] = []): EvmClient {
  const key = evmClientKey(chain, extraRpcs)
  const client = evmClientCache.get(key) ?? newClient(chain, [...extraRpcs, ...chain.rpcs])
  evmClientCache.set(key, client)
  return client
}

/** For a reader that is handed its `fetch`. Keep it for reads that should travel together. */
export function evmClientOver(chain: ChainDescriptor, fetch: Fetch): EvmClient {
  return fetch === serviceFetch.node ? evmClient(chain) : newClient(chain, chain.rpcs, fetch)
}

function newClient(chain: ChainDescriptor, urls: readonly string[], fetch?: Fetch): EvmClient {
  if (chain.kind !== 'evm' || !chain.chainId) throw new Error(`${chain.id} is not an EVM chain`)
  if (urls.length === 0) throw new Error(`${chain.name} has no RPC address`)
  return createClient({
    chain: defineChain({
      id: chain.chainId,
      name: chain.name,
      nativeCurrency: { ...chain.gasToken, name: chain.gasToken.symbol },
      rpcUrls: { default: { http: urls } },
      ...(chain.multicall3 && { contracts: { multicall3: { address: chain.multicall3 as `0x${string}` } } }),
    }),
    transport: nodesInTurn(urls, fetch),
    ...(chain.multicall3 && { batch: { multicall: { wait: BUNDLE_MS } } }),
    // Contracts could otherwise make the wallet call any address on the internet.
    ccipRead: false,
  })
}

/**
 * Some nodes take five requests a second, and a payment asks a dozen things at once. The last node is asked again a second
 * later.
 */
const patient =
  (fetch: Fetch): Fetch =>
  async (input, init) => {
    const reply = await fetch(input, init)
    if (reply.status === 429) await pause(1000)
    return reply
  }

/** The selector of Multicall3's `aggregate3`. */
const BUNDLE = '0x82ad56cb'

/**
 * A call that fails in a bundle doesn't fail the others, so a node that gives nothing or a revert is broken: its error lets
 * the next one be asked.
 */
const wholeBundles =
  (node: HttpTransport): HttpTransport =>
  (options) => {
    const transport = node(options)
    const request = async (...asked: Parameters<typeof transport.request>): Promise<unknown> => {
      const [{ method, params }] = asked
      if (method !== 'eth_call' || !JSON.stringify(params).includes(BUNDLE))
        return transport.request(...asked)
      const answer = await transport.request(...asked).catch((error: unknown) => {
        throw /revert/i.test(String(error)) ? new Error('The node reverts a bundle of reads.') : error
      })
      if (!answer || answer === '0x') throw new Error('The node gives nothing for a bundle of reads.')
      return answer
    }
    return { ...transport, request: request as typeof transport.request }
  }

export function nodesInTurn(urls: readonly string[], fetch: Fetch = serviceFetch.node): FallbackTransport {
  return (options) => {
    const inTurn = (order: readonly string[]) => {
      const nodes = order.map((url) => {
        const fetchFn = url === order.at(-1) ? patient(fetch) : fetch
        return wholeBundles(http(url, { timeout: TIMEOUT_MS, retryCount: 1, fetchFn }))
      })
      const transport = fallback(nodes, { retryCount: 0 })(options)
      transport.value?.onResponse(({ error, transport: { value } }) => {
        if (error instanceof TimeoutError) noteSilence(String(value?.['url']))
      })
      return transport
    }
    const usual = inTurn(urls)
    let comparedAt = -Infinity
    const request = async (...call: Parameters<typeof usual.request>): Promise<unknown> => {
      const order = silentLast(urls)
      const ask = (nodes: readonly string[]): Promise<unknown> =>
        (nodes === urls ? usual : inTurn(nodes)).request(...call)
      // Logs take long everywhere.
      const answer = await (call[0].method === 'eth_getLogs' ? ask(order) : askSoon(order, ask))
      const isOld = Date.now() - timeOf(answer) > STOPPED_MS && isForNewest(call[0])
      if (!isOld || urls.length === 1 || hasOwnNode(urls) || Date.now() - comparedAt < STOPPED_MS)
        return answer
      const newest = await newestOf(urls, (url) => inTurn([url]).request(...call))
      comparedAt = Date.now()
      return newest ?? answer
    }
    return { ...usual, request: request as typeof usual.request }
  }
}

export const findStoppedNodes = (
  { rpcs }: ChainDescriptor,
  fetch: Fetch = serviceFetch.node,
): Promise<void> =>
  findStopped(rpcs, async (url) =>
    timeOf(await jsonRpc(url, 'eth_getBlockByNumber', ['latest', false], { fetch })),
  )

const timeOf = (block: unknown) => Number(asRecord(block)['timestamp'] ?? Infinity) * 1000

const isForNewest = ({ method, params }: { method: string; params?: unknown }) =>
  method === 'eth_getBlockByNumber' && Array.isArray(params) && !String(params[0]).startsWith('0x')

/** For when the first node seems to have stopped (see `askNewest`). */
async function newestOf(urls: readonly string[], ask: (url: string) => Promise<unknown>): Promise<unknown> {
  const heard: (NewestBlock & { readonly block: unknown })[] = []
  const asked = urls.map(async (url) => {
    const block = await ask(url)
    heard.push({ url, block, atMs: timeOf(block) })
    compareNodes(heard)
  })
  await withTimeout(Promise.allSettled(asked), COMPARE_MS)
  const known = heard.filter(({ atMs }) => Number.isFinite(atMs))
  return known.toSorted((one, other) => other.atMs - one.atMs)[0]?.block
}
