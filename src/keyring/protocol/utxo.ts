import type { UtxoChain, UtxoInput, UtxoOutput } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface UtxoMethods {
  /** Answers with the signed transaction in hex. */
  signUtxoTx(
    accountId: string,
    chain: UtxoChain,
    inputs: readonly UtxoInput[],
    outputs: readonly UtxoOutput[],
    recipientScriptHex: string,
  ): string
}

export const utxo: Family<UtxoMethods> = {
  signUtxoTx: ['gated', 5],
}
