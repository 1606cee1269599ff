// A batch that reverted or was refused keeps its session nonce, and whoever saw it can submit it until its deadline.
// The next batch takes the same nonce, so only one of the two can run, unless the old one has run already.

import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'
import { AutopilotRefusal } from '#orders/autopilot/AutopilotRefusal.ts'
import { monad } from '#orders/autopilot/monad.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'

interface OpenBatch {
  readonly hash: Hex
  /** The session's, in decimal. */
  readonly nonce: string
}

const keyOf = (signer: Hex) => `${ordersKeys.openSessionBatch}:${signer}`

export const noteOpenBatch = (signer: Hex, batch: OpenBatch) => kvStore.set(keyOf(signer), batch)

export const closeBatch = (signer: Hex) => kvStore.set(keyOf(signer), null)

/** Throws while the last batch waits for a block, and once when somebody else has made a failed one run. */
export async function assertLastBatchEnded(signer: Hex, sessionNonce: bigint): Promise<void> {
  const open = (await kvStore.get(keyOf(signer))) as OpenBatch | null | undefined
  if (!open) return
  const { status } = await lookupTxStatus(monad(), open.hash)
  if (status === 'pending' || status === 'unknown') throw new UserError(t('earlierOpen'))
  if (sessionNonce <= BigInt(open.nonce)) return
  await closeBatch(signer)
  if (status !== 'success') throw new AutopilotRefusal(t('earlierRan'))
}
