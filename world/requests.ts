/** One request that somebody made of this world, for tests that ask who was told what, and how often. */
export interface WorldRequest {
  /** "monad-1", "rpc/monad", "dexscreener", "chains"; empty for what nothing here answers. */
  service: string
  method: string
  /** Path and query. */
  url: string
  headers: Headers
  body: string
  /** The methods that a JSON-RPC request calls. */
  calls: readonly string[]
  /** The status of the answer or how the connection ended; nothing while it lasts. */
  ended?: number | 'silence' | 'dropped'
}

export function callsIn(body: string): string[] {
  return [...body.matchAll(/"method"\s*:\s*"(\w+)"/g)].map(([, method = '']) => method)
}
