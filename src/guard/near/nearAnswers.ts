// What sites expect back from a NEAR wallet, in the form of NEAR's own RPC.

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

/** A sign-in. */
export function nearAccessKey(accountId: string, publicKeyBase58: string) {
  return { accountId, publicKey: `ed25519:${publicKeyBase58}` }
}
