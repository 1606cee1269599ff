import type { CosmosContractCall, CosmosSend } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface CosmosMethods {
  /** Answers with the signed transaction in base64; the chain is named by its id in the Cosmos table. */
  signCosmosTx(accountId: string, chain: string, send: CosmosSend): string
  signCosmosExecute(accountId: string, chain: string, call: CosmosContractCall): string
}

export const cosmos: Family<CosmosMethods> = {
  signCosmosTx: ['gated', 3],
  signCosmosExecute: ['gated', 3],
}
