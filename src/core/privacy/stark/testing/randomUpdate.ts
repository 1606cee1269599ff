/*
 * Draws an update for the tests from a seed: first the secret and the history, then the eight
 * entries, the send and the withdrawal; updateOutputs completes the public side. The draws come in
 * a fixed order, so adding or moving one changes what a seed yields, and updateAir.test.ts counts
 * on the entries of seed 35.
 */
import { blindV2, commitV2, tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { MAX_FOLD, PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import { updateOutputs } from '#core/privacy/stark/updateOutputs.ts'
import type { UpdatePublicInputs, UpdateWitness } from '#core/privacy/stark/UpdateStatement.ts'
import { randomOf } from '#lib/randomOf.ts'

/** A valid update. Seeds differ in every choice an update has: its history, its entries, a send, a withdrawal. */
export function randomUpdate(seed: number): { publicInputs: UpdatePublicInputs; witness: UpdateWitness } {
  const random = randomOf(seed)
  const below = (limit: number) => Math.floor(random() * limit)
  const bytes = (length: number) => Uint8Array.from({ length }, () => below(256))
  const element = () => randomFieldElement(bytes)
  // Stays below 2¹⁰⁰, so the old balance and eight entries together remain under 2¹⁰⁴.
  const amount = () => BigInt.asUintN(100, element())

  const secret = element()
  const ownerTag = tagOfSecret(secret)
  const context = element()
  const nonce = BigInt(below(3))
  const isFresh = nonce === 0n
  const oldBalance = isFresh ? 0n : amount()
  // The same derivation that buildTrace uses with nonce + 1 for the new balance, so one update's
  // new blinding is the next one's old blinding.
  const oldBlinding = blindV2(secret, nonce, context)

  const entries = Array.from({ length: MAX_FOLD }, (_, slot) => {
    const note = { amount: amount(), blinding: element() }
    const value = commitV2(note.amount, note.blinding, ownerTag)
    const nothing = { amount: 0n, blinding: 0n }
    const choices = [
      { kind: PENDING_KIND.NOTE, value, skip: false, ...note },
      { kind: PENDING_KIND.NOTE, value: element(), skip: true, ...nothing },
      { kind: PENDING_KIND.CLEAR, value: note.amount, skip: false, amount: note.amount, blinding: 0n },
    ] as const
    const empty = { kind: PENDING_KIND.EMPTY, value: 0n, skip: false, ...nothing }
    // below(10) is drawn anew for each slot: slot 0 is filled in 9 of 10 cases, slot 7 in 2 of 10.
    return slot < below(10) ? (choices[below(3)] ?? empty) : empty
  })
  const available = entries.reduce((sum, entry) => sum + entry.amount, oldBalance)
  const sendEnabled = available > 0n && random() < 0.6
  // At most half of what is available, so the rest is never negative.
  const sendAmount = sendEnabled ? available / BigInt(2 + below(3)) : 0n
  const witness = {
    secret,
    oldBalance,
    oldBlinding,
    pendingAmount: entries.map((entry) => entry.amount),
    pendingBlinding: entries.map((entry) => entry.blinding),
    sendAmount,
    noteBlinding: sendEnabled ? element() : 0n,
  }
  // Of 100 available, a send of 50 and a withdrawal of the rest divided by 1 take everything,
  // which leaves a new balance of 0.
  const terms = {
    ownerTag,
    oldCommit: isFresh ? 0n : commitV2(oldBalance, oldBlinding, ownerTag),
    nonce,
    context,
    recipientTag: sendEnabled ? element() : ownerTag,
    sendEnabled,
    withdrawAmount: (available - sendAmount) / BigInt(1 + below(3)),
    pendingKind: entries.map(({ kind }) => BigInt(kind)),
    pendingValue: entries.map(({ value }) => value),
    pendingSkip: entries.map(({ skip }) => skip),
    binding: bytes(32),
  }
  return { publicInputs: { ...terms, ...updateOutputs(terms, witness) }, witness }
}
