import { coinNetwork } from '#core/chains/coinNetworks.ts'

import { knownChain } from './knownChain.ts'

/** What a network is called; the id of one that is gone. */
export const chainLabel = (id = ''): string => (knownChain(id) ?? coinNetwork(id))?.name ?? id
