// The batches that a passkey has signed for an account: good until their nonce is used or their deadline has passed.

import { type Relayed, relayedList } from '#chains/sponsor/relayedList.ts'
import { securityKeys } from '#config/storageKeys/security.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface SignedBatch extends Relayed {
  readonly account: Hex
  /** In seconds. Version 1 has none: such a batch is given up after an hour. */
  readonly deadline: bigint | undefined
  /** Part of the signature. It stands in the calldata of whichever transaction carries the batch. */
  readonly r: Hex
  /** The head before it was signed. */
  readonly sinceBlock: bigint | undefined
}

export const signedBatches = (account: string) =>
  relayedList<SignedBatch>(securityKeys.passkeyBatches + account.toLowerCase(), ({ r }) => r)
