/*
 * Carries Lens's answer to a mutation through to an Outcome. An answer with a hash goes straight
 * to whenIndexed; a self-funded request is checked by readRequest and assertIsAsked, signed and
 * sent through sendAsPersona, and then followed in the same way. Other answers are thrown as
 * refusals. The checks must stay ahead of sendAsPersona, since they decide what the persona's key
 * gets to sign. The account comes from the open session, so signing in has to come first.
 */
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { type Fees, isSameAddress } from '#core/social/transactionFields.ts'
import { asRecord } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { type Outcome, withFate } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'
import { type PersonaCall, type SendOptions, sendAsPersona } from '#social/personas/sendAsPersona.ts'

import { assertIsAsked, type LensWish } from './assertIsAsked.ts'
import type { LensActor } from './LensAccount.ts'
import { LENS_NETWORK } from './lensNetwork.ts'
import { lensQuery, lensRefusal } from './lensQuery.ts'
import { sessionAccount } from './lensSession.ts'

/** What is asked of every answer that may need a transaction. */
export const TRANSACTION_FIELDS = `__typename
  ... on SelfFundedTransactionRequest {
    reason
    raw { type to from nonce gasLimit maxPriorityFeePerGas maxFeePerGas data value chainId }
  }
  ... on SponsoredTransactionRequest { reason }
  ... on TransactionWillFail { reason }`

const STATUS = `query($r: TransactionStatusRequest!) { transactionStatus(request: $r) {
  __typename ... on FailedTransactionStatus { reason }
} }`
const STATUS_TRIES = 20

/** Ends what Lens has begun: it is done, or waits for the persona's signature. Throws only before anything is signed. */
export async function signLensAnswer(
  actor: LensActor,
  answer: unknown,
  wish: LensWish,
  options: SendOptions,
): Promise<Outcome> {
  const account = sessionAccount(actor.address)
  if (!account) throw new UserError(t('signInFirst'))
  if (!isRecord(answer)) throw new UserError(t('unexpected'))
  const { hash, __typename, raw, reason } = answer
  // A 32-byte hash means that the transaction exists already and nothing is left to sign.
  if (isHex(hash, 32)) return whenIndexed(hash)
  if (__typename === 'SponsoredTransactionRequest') throw new UserError(t('sponsored'))
  // Also takes in TransactionWillFail and failed validations, whose reason is shown if they give
  // one.
  if (__typename !== 'SelfFundedTransactionRequest' || !isRecord(raw)) throw lensRefusal(reason, t('notNow'))

  const { keyring, accountId, persona } = actor
  const request = readRequest(raw, actor.address, account)
  // Needs readRequest first, which has made sure that data is hex.
  assertIsAsked(request.call.data, account, wish)
  // The request is spread after the options, so no option can replace the checked call or fees.
  const outcome = await sendAsPersona(actor, {
    ...options,
    ...request,
    chain: LENS_NETWORK,
    sign: (transaction) => keyring.signLensTx(accountId, persona, transaction),
    tooPoor: t('noGho'),
  })
  return outcome.is === 'done' ? whenIndexed(outcome.hash) : outcome
}

/** The nonce is ours to choose: with that of Lens, a second try could land beside the first. */
function readRequest(
  raw: Record<string, unknown>,
  persona: Hex,
  account: string,
): { call: PersonaCall['call'] & { data: Hex }; fees: Fees } {
  const { from, to, data, value, chainId } = raw
  if (!isSameAddress(from, persona)) throw new UserError(t('otherSender'))
  // The persona signs, but the call goes to the account it acts for. An unreadable chainId becomes
  // undefined, which equals no bigint, and is refused.
  const isAction = isSameAddress(to, account) && wholeOf(chainId) === BigInt(LENS_CHAIN.chainId)
  // Value may be absent, null or a zero such as 0, "0" or "0x0"; unreadable text is refused like a
  // real amount.
  if (!isAction || (value !== undefined && value !== null && wholeOf(value) !== 0n))
    throw new UserError(t('otherAction'))
  const [gas, maxFeePerGas] = [wholeOf(raw['gasLimit']), wholeOf(raw['maxFeePerGas'])]
  const maxPriorityFeePerGas = wholeOf(raw['maxPriorityFeePerGas'])
  // Compared with undefined because 0n is falsy: a priority fee of zero is valid and has to pass.
  if (!isHex(data) || gas === undefined || maxFeePerGas === undefined || maxPriorityFeePerGas === undefined)
    throw new UserError(t('unexpected'))
  if (gas > LENS_CHAIN.maxGas || maxFeePerGas > LENS_CHAIN.maxFeePerGas) throw new UserError(t('feeTooHigh'))
  return { call: { to: to as Hex, data, gas }, fees: { maxFeePerGas, maxPriorityFeePerGas } }
}

/** Some of Lens's numbers are texts. */
function wholeOf(value: unknown): bigint | undefined {
  // Above the safe integers a number may have lost digits already, so it is refused and not
  // rounded.
  if (typeof value === 'number') return Number.isSafeInteger(value) && value >= 0 ? BigInt(value) : undefined
  // BigInt would throw on "abc" and read an empty text as 0n, so the pattern decides first. "31"
  // and "0x1f" both give 31n; "-1" gives undefined.
  return typeof value === 'string' && /^(?:\d{1,78}|0x[\da-f]{1,64})$/i.test(value)
    ? BigInt(value)
    : undefined
}

/** Until Lens shows it, for twenty seconds at most. */
async function whenIndexed(hash: Hex): Promise<Outcome> {
  for (let tries = 0; tries < STATUS_TRIES; tries++) {
    await pause(1000)
    // A failed lookup only uses up one try: the transaction is out by now, so an error here must
    // not look like a failure to send.
    const answer = await lensQuery(STATUS, { txHash: hash }).catch(() => undefined)
    const { __typename, reason } = asRecord(answer?.['transactionStatus'])
    if (__typename === 'FinishedTransactionStatus') break
    // Returned, not thrown, so that the caller keeps the hash and learns that it was sent and
    // reverted.
    if (__typename === 'FailedTransactionStatus')
      return { is: 'reverted', hash, error: withFate(lensRefusal(reason), 'reverted') }
  }
  // Reached when Lens has finished and also when the tries run out, so done doesn't promise that
  // Lens shows it yet.
  return { is: 'done', hash }
}
