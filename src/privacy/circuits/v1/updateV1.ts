/*
 * Turns a version 1 request into circuit inputs, and the circuit's outputs into the wrapper's
 * arguments. The witness carries the request, the expected balance and the number of folded
 * entries from the first step to the second, so the outputs are judged against what was asked for.
 * Both steps must get the same key and account state.
 */
import type { InputMap } from '@noir-lang/noir_js'
import { zeroAddress } from 'viem'

import { blindV1, commitV1, openSelfCtV1 } from '#core/privacy/confidential/confidentialHashes.ts'
import { type GrumpkinPoint, isGrumpkinPoint } from '#core/privacy/confidential/grumpkin.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { ReadAccount, UpdateRequest } from '#privacy/confidential/ConfidentialVersion.ts'
import type { ViewingKey } from '#privacy/confidential/keys.ts'
import { fieldText, foldedInputs } from '#privacy/circuits/circuitInputs.ts'
import { spendFrom } from '#privacy/circuits/spendFrom.ts'
import { circuitT as t } from '#privacy/circuits/texts.ts'

/**
 * The recipient's key travels with the request, so building the witness needs no lookup.
 */
export interface RequestV1 extends Pick<UpdateRequest, 'withdraw'> {
  readonly send?: NonNullable<UpdateRequest['send']> & { readonly key: GrumpkinPoint }
}

/** Fresh for each update, and below the field's order. */
export interface RandomnessV1 {
  readonly noteBlinding: bigint
  /** The secret half of the note's one-time key; never 0. */
  readonly oneTime: bigint
}

/** What the wrapper of version 1 takes beside the proof. */
export interface UpdateV1 {
  readonly newCommit: bigint
  readonly newSelfCt: bigint
  /**
   * How many entries the update consumes from the head of the queue; it has to equal the number
   * folded into the proof.
   */
  readonly take: number
  readonly to: Hex
  readonly noteCommit: bigint
  readonly ephX: bigint
  readonly ct0: bigint
  readonly ct1: bigint
  readonly withdrawAmount: bigint
  readonly withdrawTo: Hex
  readonly asNative: boolean
}

export interface WitnessV1 {
  readonly take: number
  readonly newBalance: bigint
  readonly request: RequestV1
  readonly inputs: InputMap
}

export function buildWitnessV1(
  { viewSecret, x, y }: ViewingKey,
  { state, view, context, unconsumed }: ReadAccount,
  request: RequestV1,
  { noteBlinding, oneTime }: RandomnessV1,
): WitnessV1 {
  // A registered key that isn't a point on the curve can't receive a note, so this fails before
  // any proving time is spent.
  if (request.send && !isGrumpkinPoint(request.send.key)) throw new UserError(t('badRecipient'))
  const { folded, send, withdraw, newBalance } = spendFrom(view.available, state.head, unconsumed, request)
  // Without a send the circuit still needs a recipient, and the owner's own key fills the place,
  // with `send_enabled` false and an amount of 0.
  const recipient = request.send?.key ?? { x, y }
  const inputs = {
    view_secret: fieldText(viewSecret),
    old_balance: fieldText(view.available),
    old_blinding: fieldText(blindV1(viewSecret, state.nonce, context)),
    ...foldedInputs(folded),
    send_amount: fieldText(send),
    note_blinding: fieldText(noteBlinding),
    ephemeral: fieldText(oneTime),
    old_commit: fieldText(state.commit),
    nonce: fieldText(state.nonce),
    sender_x: fieldText(x),
    sender_y: fieldText(y),
    recipient_x: fieldText(recipient.x),
    recipient_y: fieldText(recipient.y),
    send_enabled: request.send !== undefined,
    withdraw_amount: fieldText(withdraw),
    context: fieldText(context),
  }
  return { take: folded.length, newBalance, request, inputs }
}

/** Refuses outputs with which the owner couldn't read or spend the balance any more. */
export function checkOutputsV1(
  { viewSecret, x }: Pick<ViewingKey, 'viewSecret' | 'x'>,
  { state, context }: Pick<ReadAccount, 'state' | 'context'>,
  { take, newBalance, request: { send, withdraw } }: WitnessV1,
  returned: readonly bigint[],
): UpdateV1 {
  // The cast checks nothing at run time; the length test below does, and it comes first so that
  // missing outputs are never compared.
  const [newCommit, newSelfCt, noteCommit, ephX, ct0, ct1] = returned as [
    bigint,
    bigint,
    bigint,
    bigint,
    bigint,
    bigint,
  ]
  // The new balance is written under the following nonce: an account at nonce 3 must open at 4
  // next time.
  const next = state.nonce + 1n
  // Repeats what viewBalanceV1 will do on the next read: the commitment must hold the expected
  // balance, and the ciphertext must open to that same number.
  const isOurs =
    returned.length === 6 &&
    commitV1(newBalance, blindV1(viewSecret, next, context), x) === newCommit &&
    openSelfCtV1(viewSecret, next, context, newSelfCt) === newBalance
  if (!isOurs) throw new UserError(t('disagrees'))
  // The wrapper's struct has no optional fields, so a part that wasn't requested becomes the zero
  // address, 0 or false.
  return {
    newCommit,
    newSelfCt,
    take,
    to: send?.to ?? zeroAddress,
    noteCommit,
    ephX,
    ct0,
    ct1,
    withdrawAmount: withdraw?.amount ?? 0n,
    withdrawTo: withdraw?.to ?? zeroAddress,
    asNative: withdraw?.asNative ?? false,
  }
}
