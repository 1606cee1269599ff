import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { MONAD_CHAIN_ID } from '#chains/sponsor/core/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { report, unsent } from '#lib/outcome.ts'
import { isUserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { AutopilotRefusal } from '#orders/autopilot/AutopilotRefusal.ts'
import { monad } from '#orders/autopilot/monad.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { checkSessionCalls } from '#security/smartAccount/core/checkSessionCalls.ts'
import { sessionExecuteDigest } from '#security/smartAccount/core/digests.ts'
import { encodeExecuteWithSession } from '#security/smartAccount/core/sessionAbi.ts'
import type { SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import { type AgentOwner, agentSessionSigner } from './agentKeys.ts'
import { type AutopilotStatus, autopilotStatus, nowSeconds } from './autopilotStatus.ts'
import { assertLastBatchEnded, closeBatch, noteOpenBatch } from './openBatch.ts'

const DEADLINE_SECONDS = 300

/**
 * The session key runs `calls` as `holder`. Never throws: what a check stops is "unsent" with an `AutopilotRefusal`.
 * One batch at a time in all tabs, since each needs the nonce that the last one leaves.
 */
export function runPolicyBatch(
  owner: AgentOwner,
  holder: Hex,
  calls: readonly Call[],
  ruleId?: string,
): Promise<EvmOutcome> {
  return withLock(`zelvar-autopilot:${holder}`, () => run(owner, holder, calls, ruleId)).catch(unsent)
}

async function run(
  owner: AgentOwner,
  holder: Hex,
  calls: readonly Call[],
  ruleId?: string,
): Promise<EvmOutcome> {
  const { onProgress, timeoutMs } = owner
  const signer = await agentSessionSigner(owner)
  const { nonce, version } = sessionAllowing(await autopilotStatus(holder, signer.address), holder, calls)
  await assertLastBatchEnded(signer.address, nonce, ruleId)

  report(onProgress, { doing: t('signingUnderPolicy') })
  const deadline = BigInt(nowSeconds() + DEADLINE_SECONDS)
  const digest = sessionExecuteDigest(holder, signer.address, nonce, deadline, calls, MONAD_CHAIN_ID, version)
  const data = encodeExecuteWithSession(calls, signer.address, deadline, await signer.signDigest(digest))

  const outcome = await sendCall({
    chain: monad(),
    signer,
    call: { to: holder, data },
    gas: { marginPercent: 25 },
    wouldRevert: () => t('batchRefused'),
    ...(timeoutMs !== undefined && { timeoutMs }),
    onProgress: (progress) => {
      const { step, hash, waitUntil } = progress
      if (step === 'broadcasting') waitUntil?.(noteOpenBatch(signer.address, hash as Hex, nonce, ruleId))
      onProgress?.(step === 'preparing' ? { step, doing: t('simulating') } : progress)
    },
  })
  if (outcome.is === 'done') await closeBatch(signer.address).catch(() => undefined)
  const isRefused = outcome.is === 'unsent' && isUserError(outcome.error, 'would-revert')
  return isRefused ? unsent(new AutopilotRefusal(t('batchRefused'))) : outcome
}

function sessionAllowing(
  { session, live, tankLow, tankMon }: AutopilotStatus,
  holder: Hex,
  calls: readonly Call[],
): SessionPolicy {
  if (!session) throw new AutopilotRefusal(t('notSetUp'))
  if (!live) throw new AutopilotRefusal(t(session.stale ? 'refused.stale' : 'expired'))
  const check = checkSessionCalls(session, holder, calls, nowSeconds())
  if (!check.ok) throw new AutopilotRefusal(t(`refused.${check.reason}`), check.index)
  if (tankLow) throw new AutopilotRefusal(t('tankLow', { mon: tankMon.toFixed(3) }))
  return session
}
