import { keccak256 } from 'viem'

import { type Broadcast, broadcastOnce } from '#chains/evm/broadcastOnce.ts'
import { latestNonceOf, lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { type EvmOutcome, followCall } from '#chains/evm/followCall.ts'
import { withAccountLock } from '#chains/evm/withAccountLock.ts'
import { postingTime } from '#chains/mail/mailBuckets.ts'
import { type MailSender, postEnvelope, postEnvelopes } from '#chains/mail/mailWrites.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { mailInboxTopic } from '#core/mail/mailBundle.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { freshMailSettings } from '#messaging/identity/mailSettings.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { OutgoingText, SignedPost } from '#messaging/mailRecords.ts'

/** New bytes are broadcast only after `keep` has stored them. Gives nothing while no node tells what became of these. */
export async function postNextEnvelope(
  { accountId, keyring, receiptWaitMs }: Mailer,
  { posts: [payloads = []], signed }: OutgoingText,
  recipientBundle: Hex,
  keep: (signed: SignedPost) => Promise<void>,
): Promise<EvmOutcome | undefined> {
  const { rotation } = await freshMailSettings()
  const from = await keyring.mailAddress(accountId, rotation)
  const bucket = mailInboxTopic(recipientBundle, await postingTime())
  const earlier = signed ? await repeat(signed, bucket) : 'replace'
  if (earlier === 'unknown') return undefined
  if (typeof earlier === 'object') {
    const followed = { ...earlier, call: { from: signed?.from ?? from }, recordId: undefined, rivals: [] }
    return followCall(monadChain(), followed, receiptWaitMs)
  }
  const sender: MailSender = {
    accountId,
    rotation,
    timeoutMs: receiptWaitMs,
    ...(earlier === 'replace' && signed?.from === from && { nonce: signed.nonce }),
    keyring,
    beforeBroadcast: (bytes, nonce) => keep({ bytes, from, nonce, bucket }),
  }
  const [only] = payloads
  if (only && payloads.length === 1) return postEnvelope(sender, bucket, only)
  return postEnvelopes(
    sender,
    payloads.map(() => bucket),
    payloads,
  )
}

/** Offers the stored bytes again unless the network has them. "replace" keeps their nonce; "lost" means another took it. */
async function repeat(
  signed: SignedPost,
  todaysBucket: Hex,
): Promise<Broadcast | 'unknown' | 'lost' | 'replace'> {
  const chain = monadChain()
  const { bytes, from, nonce } = signed
  const hash = keccak256(bytes)
  // The count first: a transaction that lands between the two reads must not seem to have lost its nonce.
  const mined = await latestNonceOf(chain, from)
  const { status } = await lookupTxStatus(chain, hash)
  if (status !== 'missing' && status !== 'unknown') return { hash, nonce, verdict: 'sent' }
  if (status === 'unknown' || mined === null) return 'unknown'
  if (mined > nonce) return 'lost'
  // The recipient may have stopped reading the bucket of an earlier day.
  if (signed.bucket !== todaysBucket) return 'replace'
  const broadcast = await withAccountLock(chain, from, () => broadcastOnce(chain, bytes, { from, nonce }))
  return broadcast.verdict === 'absent' ? 'replace' : broadcast
}
