import { type Hex, keccak256 } from 'viem'
import { onTestFinished, vi } from 'vitest'

interface Call {
  readonly id: number
  readonly method: string
  readonly params?: readonly unknown[]
}

/**
 * Until the test ends, or the answer is called, the node at this address knows no block after this one, and nobody hears of
 * the transactions that it takes.
 */
export function stopNode(node: string, lastBlock: bigint): () => void {
  const honest = fetch
  const last = `0x${lastBlock.toString(16)}`
  const answer = async (init: { body: string }, { id, method, params = [] }: Call) => {
    const reply = (result: unknown) => ({ jsonrpc: '2.0', id, result })
    if (method === 'eth_blockNumber') return reply(last)
    if (method === 'eth_sendRawTransaction') return reply(keccak256(params[0] as Hex))
    const dated = JSON.stringify(params).replaceAll(/"(latest|pending|safe|finalized)"/g, `"${last}"`)
    const asked = JSON.parse(dated) as unknown[]
    if (/^eth_(call|estimateGas)$/.test(method) && asked.length === 1) asked.push(last)
    const body = JSON.stringify({ id, method, params: asked, jsonrpc: '2.0' })
    const said = (await (await honest(node, { ...init, body })).json()) as {
      result?: { blockNumber?: string }
    }
    const isLater = Number(said.result?.blockNumber ?? 0) > Number(last)
    return /Receipt|ByHash/.test(method) && isLater ? reply(null) : said
  }
  vi.stubGlobal('fetch', async (url: string, init: { body: string }) => {
    if (!url.startsWith(node)) return honest(url, init)
    const asked = JSON.parse(init.body) as Call | Call[]
    const ask = (call: Call) => answer(init, call)
    return Response.json(Array.isArray(asked) ? await Promise.all(asked.map(ask)) : await ask(asked))
  })
  const mend = () => void vi.stubGlobal('fetch', honest)
  onTestFinished(mend)
  return mend
}
