import type { QuantusTransfer } from '#keyring/core/signRequests.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

export interface QuantusMethods {
  quantusAccountInfo(accountId: string): { address: string }
  /** Answers with the signed extrinsic. */
  signQuantusTransfer(accountId: string, transfer: QuantusTransfer): Hex
}

export const quantus: Family<QuantusMethods> = {
  quantusAccountInfo: ['open', 1],
  signQuantusTransfer: ['gated', 2],
}
