import type { SignedTransaction, TransactionState } from '#chains/broadcastAndFollow.ts'
import { askInTurn } from '#lib/endpoints.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { explainNearError } from './nearErrors.ts'
import { isFinalNearError, NEAR_RPCS, nearRpcAttempt } from './nearRpc.ts'
import { getNearTxStatus, type NearTxResult, readNearOutcome } from './nearTxStatus.ts'
import { nearT as t } from './texts.ts'

/** Nodes themselves wait ten seconds for its end. */
const BROADCAST_TIMEOUT_MS = 20_000
/** A gateway gives these before its node has seen the request. */
const NOT_TAKEN = [401, 403, 413, 429]

export interface SignedNearTx {
  readonly signedTxB64: string
  readonly hash: string
  readonly signerId: string
  readonly receiverId: string
}

/** How `broadcastAndFollow` offers and finds a NEAR transaction. `result` is set once it has executed. */
export function signedNearTransaction(
  { signedTxB64, hash, signerId, receiverId }: SignedNearTx,
  fetch: Fetch = serviceFetch.node,
): SignedTransaction & { readonly result: () => NearTxResult | undefined } {
  let result: NearTxResult | undefined
  let mayBeOut = false

  const lookUp = async (): Promise<TransactionState> => {
    // That it failed isn't taken from the node that got it.
    const worked = result?.failure === undefined ? result : undefined
    const status = worked ?? (await getNearTxStatus(hash, signerId, fetch))
    if (typeof status === 'string') return { is: status }
    result = status
    if (status.failure === undefined) return { is: 'done' }
    return { is: 'reverted', error: new UserError(t('rejected'), { cause: new Error(status.failure) }) }
  }

  const offerTo = async (url: string) => {
    // The node that went silent may have passed it on.
    if (mayBeOut) await lookUp().catch(() => undefined)
    if (result) return
    try {
      const options = { fetch, timeoutMs: BROADCAST_TIMEOUT_MS }
      const status = readNearOutcome(
        await nearRpcAttempt(url, 'broadcast_tx_commit', [signedTxB64], options),
        hash,
      )
      if (status !== 'pending') result = status
    } catch (error) {
      const isTurnedAway = error instanceof HttpError && NOT_TAKEN.includes(error.status)
      mayBeOut ||= !isTurnedAway && !isFinalNearError(error)
      throw error
    }
  }

  return {
    hash,
    lookUp,
    broadcast: () =>
      askInTurn(NEAR_RPCS, offerTo, { isFinal: isFinalNearError }).catch((error: unknown) => {
        throw explainNearError(error)
      }),
    refusal: { matches: () => !mayBeOut, retryKey: `near:${signerId}:${receiverId}` },
    result: () => result,
  }
}
