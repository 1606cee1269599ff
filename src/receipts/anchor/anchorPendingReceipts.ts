import { biometricSignoffDue } from '#app/session/signingGate.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { listReceipts, onReceiptsChange } from '#receipts/receiptStore.ts'

import { type Anchoring, anchorReceipt, isAnchorable } from './anchorReceipt.ts'
import { silentPayerFor } from './silentPayerFor.ts'

const PAUSE_AFTER_FAILURE_MS = 300_000

const failedAtMs = new Map<string, number>()
let running: Promise<number> | undefined

/** Anchors the account's signed receipts, now and after each change of the store. Returns its stop. */
export function keepReceiptsAnchored(anchoring: Anchoring): () => void {
  let isStopped = false
  const pass = async () => {
    // Of the account that was open before.
    await running
    // What was signed during a pass waits for the next.
    while (!isStopped && (await anchorPendingReceipts(anchoring, () => isStopped)) > 0);
  }
  const unsubscribe = onReceiptsChange(() => void pass())
  void pass()
  return () => {
    isStopped = true
    unsubscribe()
  }
}

/** One pass at a time; gives how many were anchored. It never throws, and never asks the person for anything. */
export async function anchorPendingReceipts(
  anchoring: Anchoring,
  isStopped: () => boolean = () => false,
): Promise<number> {
  if (running || WALLET_AGENT_ID === 0n || !useSettingsStore.getState().agent.anchorReceipts) return 0
  running = anchorAll(anchoring, isStopped).catch((error: unknown) => {
    console.error(error)
    return 0
  })
  try {
    return await running
  } finally {
    running = undefined
  }
}

async function anchorAll(anchoring: Anchoring, isStopped: () => boolean): Promise<number> {
  const owner = anchoring.account.evmAddress.toLowerCase()
  const waiting = (await listReceipts()).filter(
    (receipt) =>
      isAnchorable(receipt) &&
      receipt.signer?.address.toLowerCase() === owner &&
      Date.now() - (failedAtMs.get(receipt.id) ?? -Infinity) > PAUSE_AFTER_FAILURE_MS,
  )
  const payer = waiting.length > 0 && (await silentPayerFor(owner))
  if (!payer) return 0
  let anchored = 0
  for (const receipt of waiting) {
    // A passkey prompt out of nowhere would be asking.
    if (isStopped() || biometricSignoffDue()) break
    try {
      await anchorReceipt(receipt, anchoring, payer)
      anchored += 1
    } catch (error) {
      console.warn('A receipt could not be anchored.', error)
      failedAtMs.set(receipt.id, Date.now())
    }
  }
  return anchored
}
