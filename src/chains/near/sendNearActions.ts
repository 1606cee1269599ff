import { type BroadcastRequest, broadcastAndFollow } from '#chains/broadcastAndFollow.ts'
import { encodeNearTransaction, type NearAction } from '#core/chains/near/nearTransaction.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import type { Outcome, Settled } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { withLock } from '#lib/withLock.ts'

import { type NearKeyChoice, type NearPayer, pickNearSigningKey } from './nearKeys.ts'
import type { NearTxResult } from './nearTxStatus.ts'
import { nearTxIdentity, signedNearTransaction } from './signedNearTransaction.ts'

export type NearOutcome = Outcome<NearTxResult>

export interface NearTransactionRequest extends NearPayer, Omit<BroadcastRequest, 'sign'> {
  readonly receiverId: string
  /** They take effect together or not at all. */
  readonly actions: readonly NearAction[]
  /** Either by default, the classic one first. */
  readonly key?: NearKeyChoice | undefined
}

/** The last nonce sent, by account and key. Final state lags a few blocks behind a transaction that has executed. */
const sentNonces = new Map<string, bigint>()

/** The pipeline of every NEAR transaction. Never throws. */
export function sendNearActions(request: NearTransactionRequest): Promise<NearOutcome> {
  // One at a time: a higher nonce that lands first voids the lower one.
  return payOnce(request.intent, () =>
    withLock(`zelvar-near:${request.account.nearAddress}`, () => send(request)),
  )
}

async function send(request: NearTransactionRequest): Promise<NearOutcome> {
  let signed: Awaited<ReturnType<typeof sign>> | undefined
  const outcome = await broadcastAndFollow({
    ...request,
    intent: undefined,
    sign: async (onSigning) => (signed = await sign(request, onSigning)),
  })
  // The retry of a refused transaction takes the same nonce, so at most one of the two can land.
  if (signed && outcome.is !== 'unsent') sentNonces.set(signed.nonceKey, signed.nonce)
  const withResult = (settled: Settled): Settled<NearTxResult> => ({ ...settled, ...signed?.result() })
  if (outcome.is !== 'unsure') return withResult(outcome)
  return { ...outcome, checkStatus: () => outcome.checkStatus().then((later) => later && withResult(later)) }
}

async function sign(request: NearTransactionRequest, onSigning: () => void) {
  const { account, keyring, receiverId, actions, fetch } = request
  const key = await pickNearSigningKey(request, request.key)
  const nonceKey = `${key.signerId}/${key.key}`
  const afterLast = (sentNonces.get(nonceKey) ?? 0n) + 1n
  const nonce = afterLast > key.nonce ? afterLast : key.nonce
  const transactionB64 = bytesToBase64(encodeNearTransaction({ ...key, nonce, receiverId, actions }))
  const changesKeys = actions.some(({ kind }) => kind === 'addKey' || kind === 'deleteKey')
  onSigning()
  const { signedTxB64 } = await keyring[changesKeys ? 'signNearKeyChange' : 'signNearTx'](
    account.id,
    transactionB64,
  )
  return {
    ...signedNearTransaction({ signedTxB64, ...nearTxIdentity(transactionB64) }, fetch),
    nonceKey,
    nonce,
  }
}
