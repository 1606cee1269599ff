import { isAddress, isAddressEqual } from 'viem'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring as pageKeyring } from '#keyring/client/keyring.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { isUserError } from '#lib/UserError.ts'
import { shareText } from '#orders/rules/core/ruleAction.ts'
import type { AutopilotOutcome, UnattendedRun } from '#orders/unattendedModes.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { settlePolicyReceipt } from '#receipts/settleReceipt.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import type { SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import type { AutopilotBatch } from './autopilotBatch.ts'
import { AutopilotRefusal } from './AutopilotRefusal.ts'
import { buildAutopilotBatch } from './buildAutopilotBatch.ts'
import { inMon } from './monad.ts'
import { recordAutopilotOutcome } from './recordAutopilotOutcome.ts'
import { asLanded } from './asLanded.ts'
import { type Holdings, monadRowOf } from './resolveMonadToken.ts'
import { type AgentOwner, agentSessionSigner, vaultAddressOf } from './session/agentKeys.ts'
import { agreedStatus } from './session/autopilotStatus.ts'
import { VAULT_MON_RESERVE } from './session/gasTankAdvice.ts'
import { runPolicyBatch } from './session/runPolicyBatch.ts'
import { autopilotT as t } from './texts.ts'
import { refillGasTank } from './vault/gasTank.ts'
import { vaultPortfolio, WITHOUT_EXPLORERS } from './vault/vaultPortfolio.ts'

type Sending = Omit<AgentOwner, 'account' | 'onProgress'>

/** Never throws. */
export async function runAutopilotAction(
  run: UnattendedRun,
  sending: Sending = { keyring: pageKeyring },
): Promise<AutopilotOutcome> {
  const owner = { ...sending, account: run.account }
  const trail = { sent: false }
  try {
    return await trade(run, owner, trail)
  } catch (error) {
    const refusal = error instanceof AutopilotRefusal
    return {
      ran: false,
      refusal,
      reason: humanizeError(error),
      ...(refusal && error.code && { code: error.code }),
      // The panel would make the vault's trade a second time, from the main account.
      ...(trail.sent ? { sent: true } : isEarlier(error) && { waits: true }),
    }
  }
}

const isEarlier = (error: unknown) =>
  isUserError(error, 'earlier-open') || isUserError(error, 'earlier-landed')

async function trade(
  run: UnattendedRun,
  owner: AgentOwner,
  trail: { sent: boolean },
): Promise<AutopilotOutcome> {
  const [vault, signer] = await Promise.all([vaultAddressOf(owner), agentSessionSigner(owner)])
  const { live, session } = await agreedStatus(vault, signer.address)
  if (!live) throw new AutopilotRefusal(t('notArmed'))

  run.onStep(t('building'))
  const own = await vaultPortfolio(vault, {}, WITHOUT_EXPLORERS)
  const holdings = sizingHoldings(own, run.portfolio)
  const build = async () =>
    buildAutopilotBatch(sizedAction(run, holdings, session), vault, holdings, session, {
      maxTradeUsd: useSettingsStore.getState().agent.maxTradeUsd,
      slippageBps: run.rule?.slippageBps,
      limitUsd: run.rule?.limitUsd,
      stopUsd: run.rule?.stopUsd,
      subject: run.rule?.subject,
      main: run.portfolio,
    })
  const batch = await build().catch((error: unknown) => {
    const [gap] = own.chainErrors
    // If a balance couldn't be read, "too little" may be wrong: throw an ordinary error, after which the rule tries again.
    throw gap && isUserError(error, 'short') ? new Error(gap.error) : error
  })
  const send = (calls: readonly Call[], isTrade: boolean) =>
    runPolicyBatch({ ...owner, onProgress: listener(run, batch, isTrade) }, vault, calls, {
      ruleId: run.rule?.id,
      terms: batch.family === 'swap' ? batch.terms : undefined,
    })

  let outcome = await send(batch.calls, !batch.finalCall)
  if (outcome.is === 'done' && batch.finalCall) {
    trail.sent = true
    outcome = await send([await batch.finalCall()], true)
  }
  const settle = async (hash: string, summary: string) => {
    const execution = { chainId: 'monad', hash, explorer: transactionPage('monad', hash), summary }
    if (run.receiptId) await settlePolicyReceipt(run.receiptId, execution, signer.address)
  }
  if (outcome.is === 'unsure') {
    // Left open, the next swap by hand would count as its approval.
    await settle(outcome.hash, `${batch.summary} (unconfirmed)`)
    return {
      ran: false,
      refusal: true,
      reason: t('unconfirmed', { hash: outcome.hash.slice(0, 10) }),
      unconfirmedHash: outcome.hash,
    }
  }
  if (outcome.is !== 'done') throw outcome.error

  const { hash, deal } = outcome
  const landed = asLanded(batch, deal)
  const { summary } = landed
  const unplaced = await recordAutopilotOutcome(
    landed,
    vault,
    hash,
    transactionPage('monad', hash),
    owner.account.evmAddress,
  )
  await settle(hash, unplaced ? joinSentences(summary, unplaced) : summary)
  void refillGasTank(owner).catch(() => undefined)
  if (unplaced) return { ran: false, refusal: true, sent: true, reason: unplaced }
  return { ran: true, hash, summary }
}

/**
 * A share is the vault's: half of what the main account holds could be all that the vault has. Of its MON, it gives no more
 * than it can.
 */
function sizedAction(
  { action, rule }: UnattendedRun,
  holdings: Holdings,
  session: SessionPolicy | null,
): AgentAction {
  const { tool, token = '' } = action
  // The vault may hold it all the same: only explorers would know.
  if (
    tool === 'sell' &&
    isAddress(token, { strict: false }) &&
    !session?.tokens.some((one) => isAddressEqual(one.address, token))
  )
    throw new AutopilotRefusal(t('refused.target'))
  if (!rule?.share) return action
  const row = monadRowOf(token, holdings)
  if (!row?.ui) throw new AutopilotRefusal(t('noneInVault'), { code: 'short' })
  const { address, decimals } = row.token
  const isMost = address === 'native' && row.ui * (1 - rule.share) < inMon(VAULT_MON_RESERVE)
  return { ...action, amount: isMost ? 'all' : shareText(row.ui, rule.share, decimals) }
}

function listener(
  { onStep, beforeBroadcast }: UnattendedRun,
  batch: AutopilotBatch,
  isTrade: boolean,
): OnProgress {
  const swap = batch.family === 'swap' ? batch.meta : undefined
  return ({ step, doing, hash, waitUntil }) => {
    if (step === 'broadcasting' && hash && isTrade && beforeBroadcast)
      waitUntil?.(beforeBroadcast(hash, swap))
    const text = step === 'broadcasting' ? t('broadcasting') : doing
    if (text) onStep(text)
  }
}

/** Tokens that only the main account holds can be named by the action, but not spent. */
function sizingHoldings(own: Portfolio, main: Portfolio | undefined): Holdings {
  const named = (main?.rows ?? []).filter(
    ({ chainId, token }) => chainId === 'monad' && !monadRowOf(token.address, own),
  )
  return { rows: [...own.rows, ...named.map((row) => ({ ...row, raw: 0n, ui: 0, usd: 0 }))] }
}
