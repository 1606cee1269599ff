/*
 * Turns an account's opened state, its pending entries and an optional payment or withdrawal into
 * the three things an update consists of: the contract's arguments, the public inputs and the
 * private witness. The old balance and each opening are checked against their commitments first,
 * then `updateOutputs` computes the new balance and commitments. The note is sealed after that,
 * since it needs the new note commitment. The contract's arguments and the public inputs are
 * filled from the same values, so a change to one has to reach the other.
 */
import { randomBytes } from '@noble/hashes/utils.js'

import { addressBytes } from '#core/privacy/addressBytes.ts'
import { blindV2, commitV2, tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import {
  AMOUNT_BOUND,
  MAX_FOLD,
  PENDING_KIND,
  contextV2,
} from '#core/privacy/confidential/confidentialProtocol.ts'
import { type NoteOpening, sealNote } from '#core/privacy/confidential/sealedNote.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import { updateBinding } from '#core/privacy/stark/statementBytes.ts'
import { updateOutputs } from '#core/privacy/stark/updateOutputs.ts'
import type { UpdatePublicInputs, UpdateWitness } from '#core/privacy/stark/UpdateStatement.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'

export interface BalanceUpdateOptions {
  readonly chainId: number
  readonly wrapper: string
  /** Whose balance it is. */
  readonly account: string
  /**
   * It goes into the witness, while its tag alone goes into the public inputs.
   */
  readonly secret: bigint
  /**
   * The balance must be the one committed to at this nonce, before the entries are folded in.
   */
  readonly state: { readonly commit: bigint; readonly nonce: bigint; readonly balance: bigint }
  /** What is folded in, from the queue's head on. A note without its opening is passed over. */
  readonly entries: readonly {
    readonly kind: number
    /**
     * The amount itself for a clear entry, the commitment for a note.
     */
    readonly value: bigint
    readonly opening?: NoteOpening | undefined
  }[]
  readonly send?:
    | {
        readonly to: string
        readonly recipientTag: bigint
        readonly amount: bigint
        /**
         * Drawn at random when left out. With a finished ciphertext it has to be the blinding
         * sealed inside, because the note commitment is computed from this value.
         */
        readonly blinding?: bigint
        /** Either the recipient's key, to encrypt the note with, or a finished ciphertext. */
        readonly recipientKemKey?: Uint8Array
        readonly ciphertext?: Uint8Array
      }
    | undefined
  readonly withdraw?:
    | { readonly to: string; readonly amount: bigint; readonly asNative?: boolean }
    | undefined
  /** In seconds; none by default. */
  readonly deadline?: bigint | undefined
}

/** What the wrapper of version 3 takes beside the proof. */
export interface UpdateV3 {
  readonly newCommit: bigint
  readonly newSelfCt: bigint
  /**
   * How many entries are consumed, counting those passed over.
   */
  readonly take: number
  /**
   * Bit n stands for the n-th folded entry, from 0, and is set when that entry is passed over.
   * Skipping the second of three gives 0b010, or 2.
   */
  readonly skipMask: number
  readonly to: Hex
  readonly noteCommit: bigint
  readonly noteCiphertext: Hex
  readonly withdrawAmount: bigint
  readonly withdrawTo: Hex
  readonly asNative: boolean
  readonly deadline: bigint
}

export interface BalanceUpdate {
  readonly update: UpdateV3
  readonly publicInputs: UpdatePublicInputs
  readonly witness: UpdateWitness
  readonly newBalance: bigint
}

/**
 * The largest unsigned 64-bit number.
 */
const NO_DEADLINE = 2n ** 64n - 1n
/**
 * Stands in for an address where nothing is sent or withdrawn. `destination` refuses the same
 * twenty zero bytes when a payment or withdrawal names them.
 */
const NOBODY = new Uint8Array(20)

/** One update and all that its proof needs. Reads neither the chain nor the wallet; what doesn't add up throws. */
export function buildBalanceUpdate(options: BalanceUpdateOptions): BalanceUpdate {
  const {
    chainId,
    wrapper,
    account,
    secret,
    state,
    entries,
    send,
    withdraw,
    deadline = NO_DEADLINE,
  } = options
  // `inSlots` reads just the first `MAX_FOLD` values, so a longer list would lose its tail without
  // this check.
  if (entries.length > MAX_FOLD) throw new RangeError(`at most ${MAX_FOLD} pending entries per update`)
  // Called only because it throws on a malformed address; the bytes aren't used here.
  for (const address of [wrapper, account]) addressBytes(address)
  const ownerTag = tagOfSecret(secret)
  const context = contextV2(chainId, wrapper, account)
  // The blinding is derived from secret, nonce and context, so a commitment can be opened again
  // without storing anything for it.
  const oldBlinding = blindV2(secret, state.nonce, context)
  if (!opens(state, oldBlinding, ownerTag))
    throw new Error("the balance does not open the account's commitment")

  // Keeps one result per entry, with undefined for a note passed over. The positions must stay
  // aligned with `entries`, because the skip flags and the mask are read from them.
  const openings = entries.map((entry) => openingOf(entry, ownerTag))
  if (send) assertAmount(send.amount, 'send')
  if (withdraw) assertAmount(withdraw.amount, 'withdraw')
  const noteBlinding = send ? (send.blinding ?? randomFieldElement(randomBytes)) : 0n
  // Without a payment the owner's own tag takes the recipient's place, and the note commitment is
  // one to 0n.
  const recipientTag = send?.recipientTag ?? ownerTag
  if (recipientTag <= 0n || recipientTag >= FIELD_P) throw new RangeError('recipient tag out of range')

  // A skipped entry contributes amount 0n and blinding 0n here, and is marked as skipped in the
  // public inputs.
  const witness: UpdateWitness = {
    secret,
    oldBalance: state.balance,
    oldBlinding,
    pendingAmount: inSlots(openings.map((one) => one?.amount ?? 0n)),
    pendingBlinding: inSlots(openings.map((one) => one?.blinding ?? 0n)),
    sendAmount: send?.amount ?? 0n,
    noteBlinding,
  }
  const terms = {
    ownerTag,
    nonce: state.nonce,
    context,
    recipientTag,
    withdrawAmount: withdraw?.amount ?? 0n,
  }
  // `newBalance` is split off so that spreading `outputs` puts it in neither the public inputs nor
  // the contract's arguments.
  const { newBalance, ...outputs } = updateOutputs(terms, witness)

  // Sealed only now, since the note is tied to the commitment just computed. The binding further
  // down covers these ciphertext bytes, so they can't be replaced afterwards.
  const noteCiphertext = send ? noteFor(send, noteBlinding, outputs.noteCommit) : new Uint8Array()
  const to = send ? destination(send.to, 'a note needs a recipient') : NOBODY
  const withdrawTo = withdraw ? destination(withdraw.to, 'an unwrap needs a destination') : NOBODY
  const asNative = withdraw?.asNative ?? false
  return {
    newBalance,
    witness,
    publicInputs: {
      ...terms,
      ...outputs,
      oldCommit: state.commit,
      sendEnabled: send !== undefined,
      pendingKind: inSlots(
        entries.map(({ kind }) => BigInt(kind)),
        BigInt(PENDING_KIND.EMPTY),
      ),
      pendingValue: inSlots(entries.map(({ value }) => value)),
      pendingSkip: inSlots(
        openings.map((one) => one === undefined),
        false,
      ),
      binding: updateBinding(to, withdrawTo, asNative, noteCiphertext, deadline),
    },
    update: {
      ...outputs,
      take: entries.length,
      skipMask: openings.reduce((mask, one, at) => (one ? mask : mask | (1 << at)), 0),
      to: bytesTo0x(to),
      noteCiphertext: bytesTo0x(noteCiphertext),
      withdrawAmount: terms.withdrawAmount,
      withdrawTo: bytesTo0x(withdrawTo),
      asNative,
      deadline,
    },
  }
}

function opens(
  { commit, nonce, balance }: BalanceUpdateOptions['state'],
  blinding: bigint,
  ownerTag: bigint,
): boolean {
  // An account without a commitment has nothing to open: it passes with balance 0n and nonce 0n,
  // and fails with either above that.
  if (commit === 0n) return balance === 0n && nonce === 0n
  return commitV2(balance, blinding, ownerTag) === commit
}

/** Nothing for a note that is passed over. */
function openingOf(
  { kind, value, opening }: BalanceUpdateOptions['entries'][number],
  ownerTag: bigint,
): NoteOpening | undefined {
  // A clear entry carries its amount in the open, so it needs no blinding and is not looked up in
  // any opening.
  if (kind === PENDING_KIND.CLEAR) return { amount: value, blinding: 0n }
  if (kind !== PENDING_KIND.NOTE) throw new Error('unknown pending entry kind')
  // Compared under the owner's tag, so an opening made for another account's tag is refused rather
  // than counted.
  if (opening && commitV2(opening.amount, opening.blinding, ownerTag) !== value)
    throw new Error("a note's opening does not match its commitment")
  return opening
}

function assertAmount(amount: bigint, what: string): void {
  // Both ends are excluded: 1n is the least that can be sent or withdrawn, and `AMOUNT_BOUND - 1n`
  // the most.
  if (amount <= 0n || amount >= AMOUNT_BOUND) throw new RangeError(`${what} amount out of range`)
}

function noteFor(
  { amount, recipientKemKey, ciphertext }: NonNullable<BalanceUpdateOptions['send']>,
  blinding: bigint,
  noteCommit: bigint,
): Uint8Array {
  // A finished ciphertext wins over the recipient's key and is returned as it came.
  if (ciphertext) return ciphertext
  if (!recipientKemKey) throw new Error("a note needs the recipient's KEM key")
  return sealNote(recipientKemKey, { amount, blinding }, noteCommit, randomBytes)
}

function destination(address: string, missing: string): Uint8Array {
  const bytes = addressBytes(address)
  // Twenty zero bytes already mean that there is no destination, so they can't also name one.
  if (bytes.every((byte) => byte === 0)) throw new Error(missing)
  return bytes
}

/**
 * Booleans must name their filler, since the default of 0n would put a bigint among them.
 */
function inSlots(values: readonly bigint[], empty?: bigint): bigint[]
function inSlots(values: readonly boolean[], empty: boolean): boolean[]
function inSlots(values: readonly (bigint | boolean)[], empty: bigint | boolean = 0n) {
  // The slots have a fixed length, whatever the number of entries. `??` fills only missing
  // positions, so a real `false` or 0n is kept.
  return Array.from({ length: MAX_FOLD }, (_, at) => values[at] ?? empty)
}
