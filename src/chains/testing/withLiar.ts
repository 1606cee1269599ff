import { onTestFinished, vi } from 'vitest'

import type { ChainDescriptor } from '#core/chains/chains.ts'

import { lyingNode } from './lyingNode.ts'

/** A local world's chain with three nodes, the first of which lies until the test ends, or `mend` is called. */
export function withLiar(chain: ChainDescriptor, lie: Parameters<typeof lyingNode>[1]) {
  const [first = ''] = chain.rpcs
  const rpcs = ['2', '1', '3'].map((at) => first.replace(/1$/, at))
  return { chain: { ...chain, rpcs }, mend: firstNodeLies({ rpcs }, lie) }
}

/** The same for a reader that takes the network from the settings. Answers with the end of the lie. */
export function firstNodeLies({ rpcs }: Pick<ChainDescriptor, 'rpcs'>, lie: Parameters<typeof lyingNode>[1]) {
  const honest = fetch
  const liar = lyingNode(honest as never, lie)
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    url === rpcs[0] ? liar(url, init) : honest(url, init),
  )
  const mend = () => void vi.stubGlobal('fetch', honest)
  onTestFinished(mend)
  return mend
}
