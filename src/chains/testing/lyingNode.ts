/*
 * Lets each request reach the honest node first, then rewrites the result of an `eth_call` by its
 * call data. Bundles are opened and their inner calls go through the same rewrite. Only the
 * selector decides, not the contract's address.
 */
import {
  type Abi,
  type Hex,
  decodeFunctionData,
  decodeFunctionResult,
  encodeFunctionResult,
  getAbiItem,
  multicall3Abi,
  toFunctionSelector,
} from 'viem'

type Fetch = (url: string, init: { body: string }) => Promise<Response>

interface Lie {
  readonly abi: Abi
  readonly functionName: string
  /** What the node says, by the arguments. */
  readonly say: (...args: never[]) => unknown
}

/** A node, in the shape of `fetch`, that answers honestly but for one function of a contract, also in a bundle of calls. */
export function lyingNode(honest: Fetch, { abi, functionName, say }: Lie): Fetch {
  const named = { abi, functionName }
  const selector = toFunctionSelector(getAbiItem({ abi, name: functionName }) as never)
  const lied = (data: Hex, result: Hex): Hex => {
    // The honest result isn't read here, so even an empty `0x` becomes an encoded lie.
    if (data.startsWith(selector))
      return encodeFunctionResult({
        ...named,
        result: say(...((decodeFunctionData({ abi, data }).args ?? []) as never[])),
      })
    if (!data.startsWith(AGGREGATE)) return result
    const [calls] = decodeFunctionData({ abi: multicall3Abi, data }).args as unknown as [{ callData: Hex }[]]
    const bundle = { abi: multicall3Abi, functionName: 'aggregate3' } as const
    const results = decodeFunctionResult({ ...bundle, data: result })
    // Results pair with calls by position, and `success` stays as the node said. A result without
    // a call gets `0x`, which matches no selector and leaves it unchanged.
    return encodeFunctionResult({
      ...bundle,
      result: results.map((one, at) => ({
        ...one,
        returnData: lied(calls[at]?.callData ?? '0x', one.returnData),
      })),
    })
  }
  return async (url, init) => {
    const answer = await honest(url, init)
    const { method, params } = JSON.parse(init.body) as { method?: string; params?: [{ data: Hex }] }
    if (method !== 'eth_call' || !params) return answer
    // Reading uses up the body, so even an error without a result needs a new response.
    const said = (await answer.json()) as { result?: Hex }
    return Response.json(said.result ? { ...said, result: lied(params[0].data, said.result) } : said)
  }
}

const AGGREGATE = toFunctionSelector(getAbiItem({ abi: multicall3Abi, name: 'aggregate3' }))
