// Sites expect the form of NEAR's own RPC.

import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

/** A broadcast transaction. */
export function nearOutcome(hash: string, success: boolean, failureKind = 'Unknown') {
  const status = success ? { SuccessValue: '' } : { Failure: { ActionError: { kind: failureKind } } }
  return {
    status,
    transaction: { hash },
    transaction_outcome: { id: hash, outcome: { status, logs: [], receipt_ids: [], gas_burnt: 0 } },
    receipts_outcome: [],
  }
}

/** The site follows it by its hash. */
export function nearPendingOutcome(hash: string) {
  const outcome = { status: 'Unknown', logs: [], receipt_ids: [], gas_burnt: 0 }
  return { ...nearOutcome(hash, true), status: 'Started', transaction_outcome: { id: hash, outcome } }
}

/** A sign-in. */
export function nearAccessKey(accountId: string, publicKeyBase58: string) {
  return { accountId, publicKey: `ed25519:${publicKeyBase58}` }
}

/** The sign-in of a wallet account, whose implicit NEAR account is named after its key. */
export function siteNearAccount({ nearAddress }: { readonly nearAddress: string }) {
  return nearAddress ? nearAccessKey(nearAddress, bytesToBase58(hexToBytes(nearAddress))) : undefined
}
