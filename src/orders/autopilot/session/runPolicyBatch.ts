/*
 * Runs a list of calls through the vault's account, signed by the session key and paid from its
 * own MON. Under a lock for each holder it reads the session, checks the calls against the policy,
 * makes sure that the last batch has ended, then signs and sends. Two records link one batch to
 * the next: the last used nonce in this tab's memory, and the open batch in storage.
 */
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { monad } from '#chains/evm/monad.ts'
import { nowSeconds } from '#chains/evm/nowSeconds.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { report, unsent } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import type { Terms } from '#lib/terms.ts'
import { isUserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { AutopilotRefusal } from '#orders/autopilot/AutopilotRefusal.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { checkSessionCalls } from '#security/smartAccount/core/checkSessionCalls.ts'
import { sessionExecuteDigest } from '#security/smartAccount/core/digests.ts'
import { encodeExecuteWithSession } from '#security/smartAccount/core/sessionAbi.ts'
import type { SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import { type AgentOwner, agentSessionSigner } from './agentKeys.ts'
import { type AutopilotStatus, agreedStatus } from './autopilotStatus.ts'
import { assertLastBatchEnded, noteLanded, noteOpenBatch } from './openBatch.ts'

/**
 * Also bounds how long a batch that failed can still be submitted by others.
 */
const DEADLINE_SECONDS = 300

/** Of each key's last batch that landed. A node that lags behind it names that nonce once more. */
const usedNonces = new Map<Hex, bigint>()
const LAG = { everyMs: 400, timeoutMs: 5000 }

/**
 * The session key runs `calls` as `holder`. Never throws: what a check stops is "unsent" with an `AutopilotRefusal`.
 * One batch at a time in all tabs, since each needs the nonce that the last one leaves.
 */
export function runPolicyBatch(
  owner: AgentOwner,
  holder: Hex,
  calls: readonly Call[],
  more: BatchOptions = {},
): Promise<EvmOutcome> {
  return withLock(`zelvar-autopilot:${holder}`, () => run(owner, holder, calls, more)).catch(unsent)
}

interface BatchOptions {
  readonly ruleId?: string | undefined
  /** Each side names the account: the session key that sends holds nothing of the trade. */
  readonly terms?: Terms | undefined
}

async function run(
  owner: AgentOwner,
  holder: Hex,
  calls: readonly Call[],
  { ruleId, terms }: BatchOptions,
): Promise<EvmOutcome> {
  const { onProgress, timeoutMs } = owner
  const signer = await agentSessionSigner(owner)
  const [status, now] = await Promise.all([presentStatus(holder, signer.address), nowSeconds(monad())])
  // The policy is checked first because the next step can clear the last batch's record and gives
  // some notices just once. A batch that is refused here leaves them untouched.
  const { nonce, version } = sessionAllowing(status, holder, calls, now)
  await assertLastBatchEnded(signer.address, nonce, ruleId)

  report(onProgress, { doing: t('signingUnderPolicy') })
  const deadline = BigInt(now + DEADLINE_SECONDS)
  // The signature covers the calls, the nonce and the deadline, so the calldata below must carry
  // the same calls and deadline.
  const digest = sessionExecuteDigest(holder, signer.address, nonce, deadline, calls, MONAD_CHAIN_ID, version)
  const data = encodeExecuteWithSession(calls, signer.address, deadline, await signer.signDigest(digest))

  const outcome = await sendCall({
    chain: monad(),
    signer,
    call: { to: holder, data },
    terms,
    gas: { marginPercent: 25 },
    wouldRevert: () => t('batchRefused'),
    ...(timeoutMs !== undefined && { timeoutMs }),
    onProgress: (progress) => {
      const { step, hash, waitUntil } = progress
      // The hash is known by now. Without this record the next batch couldn't find out whether
      // this one is still waiting or has run.
      if (step === 'broadcasting') waitUntil?.(noteOpenBatch(signer.address, hash as Hex, nonce, ruleId))
      onProgress?.(step === 'preparing' ? { step, doing: t('simulating') } : progress)
    },
  })
  if (outcome.is === 'done') {
    usedNonces.set(signer.address, nonce)
    // The batch has landed, so a failed write is swallowed. If it threw, `runPolicyBatch` would
    // report a trade that ran as "unsent".
    await noteLanded(signer.address).catch(() => undefined)
  }
  // Anything that was or may have been sent keeps its outcome. Only what was never sent is turned
  // into a refusal below.
  if (outcome.is !== 'unsent') return outcome
  const { error } = outcome
  // The price may have moved since the quote: a rule stays armed, and looks at it anew.
  if (isUserError(error, 'would-revert'))
    return unsent(new AutopilotRefusal(t('batchRefused'), terms ? { code: 'price' } : {}))
  // The terms weren't met before sending, which is a matter of price as well. Other errors pass
  // through unchanged.
  return isUserError(error, 'terms')
    ? unsent(new AutopilotRefusal(error.message, { code: 'price' }))
    : outcome
}

/**
 * Waits for a node that has seen the last batch. If nonce 5 was used, a session that still names 5
 * is out of date, and signing with it would make a batch that can't run.
 */
async function presentStatus(holder: Hex, signer: Hex): Promise<AutopilotStatus> {
  const used = usedNonces.get(signer) ?? -1n
  // A missing session has no nonce to compare and is accepted as it is. With nothing used yet, -1
  // lets nonce 0 pass.
  const isPresent = ({ session }: AutopilotStatus) => !session || session.nonce > used
  const told = await agreedStatus(holder, signer)
  if (isPresent(told)) return told
  const look = async () => {
    const status = await agreedStatus(holder, signer)
    return isPresent(status) ? status : undefined
  }
  // If no newer status comes in time, the first answer is used rather than failing here.
  return (await pollUntil(look, LAG)) ?? told
}

/**
 * The order decides which reason is given: no session, then one that is stale or expired, then a
 * call outside the policy, and last a tank that is too low. `index` names the offending call.
 */
function sessionAllowing(
  { session, live, tankLow, tankMon }: AutopilotStatus,
  holder: Hex,
  calls: readonly Call[],
  now: number,
): SessionPolicy {
  if (!session) throw new AutopilotRefusal(t('notSetUp'))
  if (!live) throw new AutopilotRefusal(t(session.stale ? 'refused.stale' : 'expired'))
  const check = checkSessionCalls(session, holder, calls, now)
  if (!check.ok) throw new AutopilotRefusal(t(`refused.${check.reason}`), { index: check.index })
  if (tankLow) throw new AutopilotRefusal(t('tankLow', { mon: tankMon.toFixed(3) }))
  return session
}
