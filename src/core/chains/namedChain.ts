import { networks } from '#config/deployment/networks.ts'

import { type ChainDescriptor, CHAINS } from './chains.ts'

const plain = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, '')

/** By its id, name or short name, as a person or an agent writes it: "BSC", "Base network". */
export function namedChain(text = ''): ChainDescriptor | undefined {
  const wanted = plain(text)
  const bare = wanted.replace(/(?:chain|network|mainnet)$/, '')
  const named = CHAINS.find(({ id, name }) =>
    [wanted, bare].some((one) => one === plain(id) || one === plain(name)),
  )
  return named ?? CHAINS.find(({ id }) => networks[id]?.aka?.includes(bare))
}
