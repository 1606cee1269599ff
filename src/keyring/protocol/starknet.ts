import type {
  SignedStarknetRequest,
  StarknetAccountInfo,
  StarknetRequest,
} from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface StarknetMethods {
  starknetAccountInfo(accountId: string): StarknetAccountInfo
  signStarknet(accountId: string, request: StarknetRequest): SignedStarknetRequest
}

export const starknet: Family<StarknetMethods> = {
  starknetAccountInfo: ['open', 1],
  signStarknet: ['gated', 2],
}
