import { addressBytes } from '#core/privacy/addressBytes.ts'
import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { MAX_FOLD, PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { updateOutputs } from '#core/privacy/stark/updateOutputs.ts'
import type { UpdatePublicInputs, UpdateWitness } from '#core/privacy/stark/UpdateStatement.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

import { relicMoveBinding, relicMoveContext } from './relicMoveBinding.ts'
import { inFieldRange } from './relicSecrets.ts'

/** Exactly one of `passTo`, the new holder's tag, and `releaseTo`, the address that gets the token. */
export interface RelicMoveRequest {
  chainId: number
  cindreval: string
  relicId: bigint
  /** The secret of the tag that holds the relic now. */
  secret: bigint
  /** In seconds. */
  deadline: bigint
  passTo?: bigint | undefined
  releaseTo?: string | undefined
}

/** The contract's `Move`. */
export interface RelicMove extends Pick<UpdatePublicInputs, 'newCommit' | 'newSelfCt' | 'noteCommit'> {
  relicId: bigint
  /** 0 for a release. */
  newTag: bigint
  /** The zero address for a pass. */
  withdrawTo: `0x${string}`
  deadline: bigint
}

export interface BuiltRelicMove {
  move: RelicMove
  publicInputs: UpdatePublicInputs
  witness: UpdateWitness
}

/**
 * A relic moves by the proof that its mover knows the tag's secret: that of a balance update in which every amount is zero, so
 * relics need no prover of their own. Context and binding tie it to this one move.
 */
export function buildRelicMove(request: RelicMoveRequest): BuiltRelicMove {
  const { relicId, secret, deadline, passTo, releaseTo } = request
  if ((passTo === undefined) === (releaseTo === undefined))
    throw new Error('a move passes the relic on OR releases it — exactly one')
  if (relicId <= 0n) throw new RangeError('no such relic')
  if (deadline <= 0n || deadline >= 2n ** 64n) throw new RangeError('deadline out of range')
  const newTag = passTo === undefined ? 0n : inFieldRange(passTo, "the new holder's tag")
  const destination = releaseTo === undefined ? new Uint8Array(20) : addressBytes(releaseTo)
  if (releaseTo !== undefined && destination.every((byte) => byte === 0))
    throw new Error('a release needs a destination')
  const ownerTag = tagOfSecret(inFieldRange(secret, 'secret'))
  if (newTag === ownerTag) throw new Error('that tag already holds this relic')

  const withdrawTo = bytesTo0x(destination)
  const none = Array<bigint>(MAX_FOLD).fill(0n)
  const witness: UpdateWitness = {
    secret,
    oldBalance: 0n,
    oldBlinding: 0n,
    pendingAmount: none,
    pendingBlinding: none,
    sendAmount: 0n,
    noteBlinding: 0n,
  }
  const terms = {
    ownerTag,
    oldCommit: 0n,
    nonce: 0n,
    context: relicMoveContext(request.chainId, request.cindreval, relicId),
    recipientTag: ownerTag,
    sendEnabled: false,
    withdrawAmount: 0n,
    pendingKind: Array<bigint>(MAX_FOLD).fill(BigInt(PENDING_KIND.EMPTY)),
    pendingValue: none,
    pendingSkip: Array<boolean>(MAX_FOLD).fill(false),
    binding: relicMoveBinding(relicId, newTag, withdrawTo, deadline),
  }
  const { newBalance: _, ...outputs } = updateOutputs(terms, witness)
  return {
    move: { relicId, newTag, withdrawTo, deadline, ...outputs },
    publicInputs: { ...terms, ...outputs },
    witness,
  }
}
