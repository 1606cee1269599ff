/*
 * Looks in a transaction's logs for the feedback event that commits to one receipt, then holds
 * that event against the receipt's agent, signer, tag and decision. The hash picks the event; the
 * later checks only ask whether that event agrees, and the first that doesn't gives the reason. A
 * refusal after decoding carries an event with it, so `ok: false` doesn't mean that nothing was
 * found.
 */
import type { Log } from 'viem'

import { asText } from '#lib/asValue.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'

import {
  type FeedbackEvent,
  FEEDBACK_VALUES,
  RECEIPT_FEEDBACK_TAG,
  decodeNewFeedback,
} from './core/feedback.ts'
import { receiptCommitment } from './core/receiptCommitment.ts'
import { anchorT as t } from './texts.ts'

export type AnchorCheck =
  | { readonly ok: true; readonly feedback: FeedbackEvent }
  | { readonly ok: false; readonly reason: string; readonly feedback?: FeedbackEvent | undefined }

/** Whether these logs anchor exactly this receipt. */
export function verifyAnchorFeedback(
  receipt: AgentReceipt,
  logs: readonly Pick<Log, 'address' | 'data' | 'topics'>[],
): AnchorCheck {
  const all = logs.map(decodeNewFeedback).filter((feedback) => feedback !== null)
  if (all.length === 0) return { ok: false, reason: t('noFeedback') }
  const commitment = receiptCommitment(receipt)
  // Only the event's side is lowered, so this relies on `receiptCommitment` giving lower case.
  const feedback = all.find(({ feedbackHash }) => feedbackHash.toLowerCase() === commitment)
  // No event matched here: `all[0]` is merely the first one decoded.
  if (!feedback) return { ok: false, reason: t('altered'), feedback: all[0] }

  const { anchor, signer, decision } = receipt
  const refuse = (reason: string) => ({ ok: false, reason, feedback }) as const
  if (anchor && String(feedback.agentId) !== anchor.agentId) return refuse(t('otherAgent'))
  // The receipt may come from a stranger: its address is whatever they wrote.
  if (signer && feedback.clientAddress.toLowerCase() !== asText(signer.address).toLowerCase())
    return refuse(t('otherClient'))
  if (feedback.tag1 !== RECEIPT_FEEDBACK_TAG) return refuse(t('otherTag', { tag: feedback.tag1 }))
  const value = FEEDBACK_VALUES.get(decision.status)
  // With `valueDecimals` 2 the scale is 100n, so a table value of 1n must arrive as 100n. A status
  // without a table entry has no value to compare.
  const scale = 10n ** BigInt(feedback.valueDecimals)
  return value !== undefined && feedback.value !== value * scale
    ? refuse(t('otherDecision'))
    : { ok: true, feedback }
}
