import type { ChainDescriptor } from '#core/chains/chains.ts'

import { evmAdapter } from './evmAdapter.ts'
import type { TransferAdapter } from './transferAdapter.ts'
import { solanaAdapter } from './solanaAdapter.ts'

/** A further family of networks is a file of its own and a line here. */
export const TRANSFER_ADAPTERS: Readonly<Record<ChainDescriptor['kind'], TransferAdapter>> = {
  evm: evmAdapter,
  solana: solanaAdapter,
}
