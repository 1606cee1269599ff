import type { UtxoInput, UtxoOutput } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface ZcashMethods {
  signZcashTx(
    accountId: string,
    inputs: readonly UtxoInput[],
    outputs: readonly UtxoOutput[],
    recipientScriptHex: string,
    chainHeight: number,
    nextBranchId?: number | null,
  ): string
}

export const zcash: Family<ZcashMethods> = {
  signZcashTx: ['gated', 6],
}
