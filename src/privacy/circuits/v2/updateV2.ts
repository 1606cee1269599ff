/*
 * Translates a version 2 update into circuit inputs before the proof, and into the wrapper's
 * arguments after it. `buildV2Inputs` works out what is folded and what remains, and
 * `finishV2Update` recomputes the commitments from that result to compare them with what the
 * circuit returned. Both need the same keys and account state, since the balance's blinding
 * depends on the secret, the nonce and the context.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import type { InputMap } from '@noir-lang/noir_js'
import { zeroAddress } from 'viem'

import { blindV2, commitV2, openSelfCtV2 } from '#core/privacy/confidential/confidentialHashes.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { MAX_FOLD } from '#core/privacy/confidential/confidentialProtocol.ts'
import { isPayableKey, sealNote } from '#core/privacy/confidential/sealedNote.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  ConfidentialRegistration,
  ReadAccount,
  UpdateRequest,
} from '#privacy/confidential/ConfidentialVersion.ts'
import { fieldText, foldedInputs } from '#privacy/circuits/circuitInputs.ts'
import { spendFrom } from '#privacy/circuits/spendFrom.ts'
import { circuitT as t } from '#privacy/circuits/texts.ts'

export interface RequestV2 extends Pick<UpdateRequest, 'withdraw'> {
  readonly send?: NonNullable<UpdateRequest['send']> & Pick<ConfidentialRegistration, 'tag' | 'kemKey'>
}

/** What the wrapper of version 2 takes beside the proof. */
export interface UpdateV2 {
  readonly newCommit: bigint
  readonly newSelfCt: bigint
  readonly take: number
  readonly to: Hex
  readonly noteCommit: bigint
  readonly noteCiphertext: Hex
  readonly withdrawAmount: bigint
  readonly withdrawTo: Hex
  readonly asNative: boolean
}

/**
 * Carries over the proof what the check after it needs. `noteBlinding` has to be the value that
 * went into `inputs`, or the commitment of a sent note won't match.
 */
export interface BuiltV2 {
  readonly take: number
  readonly newBalance: bigint
  readonly noteBlinding: bigint
  readonly request: RequestV2
  readonly inputs: InputMap
}

export function buildV2Inputs(
  { secret, tag }: Pick<ConfidentialKeys, 'secret' | 'tag'>,
  { state, view, context, unconsumed }: ReadAccount,
  request: RequestV2,
  { noteBlinding, take }: { noteBlinding: bigint; take?: number },
): BuiltV2 {
  const recipient = request.send
  // Refused before the slow proof begins, since the note is sealed to this key only afterwards.
  if (recipient && (recipient.tag === 0n || !isPayableKey(hexToBytes(recipient.kemKey))))
    throw new UserError(t('cannotPay'))
  // The length of `folded` becomes `take`, so the call names as many entries as the inputs were
  // built from.
  const spending = spendFrom(view.available, state.head, unconsumed, request, take)
  const { folded, send, withdraw, newBalance } = spending
  // The skip flags fill all `MAX_FOLD` places: with two entries folded and the second skipped they
  // are false, true, then false to the end. Without a send, the owner's own tag stands in for the
  // recipient's and `send_enabled` is false.
  const inputs = {
    secret: fieldText(secret),
    old_balance: fieldText(view.available),
    old_blinding: fieldText(blindV2(secret, state.nonce, context)),
    ...foldedInputs(folded),
    pending_skip: Array.from({ length: MAX_FOLD }, (_, at) => folded[at]?.kind === 'skipped'),
    send_amount: fieldText(send),
    note_blinding: fieldText(noteBlinding),
    old_commit: fieldText(state.commit),
    nonce: fieldText(state.nonce),
    owner_tag: fieldText(tag),
    recipient_tag: fieldText(recipient?.tag ?? tag),
    send_enabled: recipient !== undefined,
    withdraw_amount: fieldText(withdraw),
    context: fieldText(context),
  }
  return { take: folded.length, newBalance, noteBlinding, request, inputs }
}

/** Refuses outputs that the owner couldn't read or spend, and a note that its recipient couldn't. */
export function finishV2Update(
  { secret, tag }: Pick<ConfidentialKeys, 'secret' | 'tag'>,
  { state, context }: Pick<ReadAccount, 'state' | 'context'>,
  { take, newBalance, noteBlinding, request: { send, withdraw } }: BuiltV2,
  returned: readonly bigint[],
): UpdateV2 {
  const [newCommit, newSelfCt, noteCommit] = returned as [bigint, bigint, bigint]
  // The old balance is blinded under the current nonce and the new one under the next: at nonce 4,
  // the inputs use 4 and this check uses 5.
  const next = state.nonce + 1n
  // The length comes first, so nothing is computed from missing values. The commitment and the
  // ciphertext must both give the expected balance; if only the commitment did, the owner couldn't
  // read the balance back at the next load.
  const isOurs =
    returned.length === 3 &&
    commitV2(newBalance, blindV2(secret, next, context), tag) === newCommit &&
    openSelfCtV2(secret, next, context, newSelfCt) === newBalance
  if (!isOurs) throw new UserError(t('disagrees'))
  // The note sealed below contains this amount and blinding, so the commitment has to be made of
  // the same two and the recipient's tag.
  if (send && commitV2(send.amount, noteBlinding, send.tag) !== noteCommit)
    throw new UserError(t('otherNote'))
  const opening = { amount: send?.amount ?? 0n, blinding: noteBlinding }
  return {
    newCommit,
    newSelfCt,
    take,
    to: send?.to ?? zeroAddress,
    noteCommit,
    noteCiphertext: send
      ? bytesTo0x(sealNote(hexToBytes(send.kemKey), opening, noteCommit, randomBytes))
      : '0x',
    withdrawAmount: withdraw?.amount ?? 0n,
    withdrawTo: withdraw?.to ?? zeroAddress,
    asNative: withdraw?.asNative ?? false,
  }
}
