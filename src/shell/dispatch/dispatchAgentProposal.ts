import { humanizeError } from '#app/i18n/humanizeError.ts'
import { whenNoModal } from '#app/session/modalHolds.ts'
import type { OpeningReason } from '#app/session/proposalRequest.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { currentToasts, dropToast, toast } from '#app/ui/toast.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { AGENT_TOOLS, type AgentTool, isAgentTool } from '#core/agent/agentTools.ts'
import { agentLimitCheck } from '#orders/agentLimits.ts'
import type { AutopilotOutcome, UnattendedMode } from '#orders/unattendedModes.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'
import { declineReceipt } from '#receipts/settleReceipt.ts'
import { closeSettleWindow, openSettleWindow } from '#receipts/settleWindow.ts'
import { openProposal } from '#shell/proposals.ts'
import type { Arrival } from '#shell/wiring/RoomWiring.ts'

import { agentScreen } from './agentScreens.ts'
import { dispatchT as t } from './texts.ts'
import type { ProposalHost, ProposalOrigin } from './useProposals.ts'

type ReceiptId = Promise<string | null>

/** Checks a proposal, opens its receipt, and runs it unattended or puts it before the person. */
export async function dispatchAgentProposal(
  host: ProposalHost,
  action: AgentAction,
  meta: ReceiptMeta | undefined,
  origin: ProposalOrigin,
  reason?: OpeningReason,
): Promise<void> {
  // Only the chat's run without a tap.
  if (origin === 'chat') await useSettingsStore.getState().loadAgent()
  const { agent, uiMode } = useSettingsStore.getState()
  const arrival = arrivalOf(action, host)
  if (!isAgentTool(action.tool) || !arrival) return toast(t('agent.retired'), 'info', 6000)
  if (arrival.view === 'nfts' && uiMode !== 'simple') return host.showTab('nfts')

  // A rule is the person's own, so the agent's limit doesn't hold its trade back, and no receipt calls it the agent's.
  const isRule = origin === 'engine'
  const limit = agentLimitCheck(action, host.portfolio, agent.maxTradeUsd)
  if (!limit.allowed && !isRule) return toast(limit.reason ?? t('agent.overLimit'), 'alert', 6000)

  const unknownModel = { provider: 'local', model: 'unknown', permissions: agent } as const
  const receipt = isRule
    ? Promise.resolve(null)
    : writeReceipt(AGENT_TOOLS[action.tool], action, meta ?? unknownModel)
  const mode =
    origin === 'chat' ? host.modes.find((one) => one.applies(action, agent, host.account)) : undefined
  const tell = (change: (id: string) => unknown) => void receipt.then((id) => id !== null && change(id))
  // Until its panel opens, no trade by hand is this proposal's.
  tell(closeSettleWindow)
  if (mode && (await runUnattended(mode, action, receipt, host)) === 'over') return

  // A sheet that is at work is not taken away.
  if (isSheetBusy()) await whenNoModal()
  tell(openSettleWindow)
  const explained = reason ? ({ ...arrival, args: { ...arrival.args, ...reason } } as Arrival) : arrival
  host.review(explained, { closed: () => tell(declineReceipt), locked: () => tell(closeSettleWindow) })
}

function arrivalOf(action: AgentAction, { portfolio, account, has }: ProposalHost): Arrival | undefined {
  if (action.tool !== 'open') return openProposal(action, portfolio, account)
  const screen = agentScreen(action['screen'])
  return screen && has(screen.view) ? screen : undefined
}

/** A receipt that can't be written doesn't stop the proposal. */
async function writeReceipt(entry: AgentTool, { tool, ...args }: AgentAction, meta: ReceiptMeta): ReceiptId {
  if (entry.kind !== 'action' || entry.receipt === false) return null
  return import('#receipts/proposeReceipt.ts')
    .then(({ proposeReceipt }) => proposeReceipt({ tool, args }, meta))
    .catch(() => null)
}

/** `review` only when surely nothing was sent: the panel would pay a second time. */
async function runUnattended(
  mode: UnattendedMode,
  action: AgentAction,
  receipt: ReceiptId,
  { account, portfolio, holdings }: ProposalHost,
): Promise<'over' | 'review'> {
  const isAutopilot = mode.who === 'autopilot'
  const who = t(`auto.${mode.who}`)
  const receiptId = await receipt
  say(t(isAutopilot ? 'auto.checkingPolicy' : 'auto.checkingLimits'), 'info', 3000)
  const onStep = (step: string) => say(t('auto.step', { who, step }), 'info', 2500)
  const outcome: AutopilotOutcome = await mode.load().then(
    (run) =>
      run({ action, receiptId, account, portfolio, holdings, onStep }).catch((error: unknown) => ({
        ...stoppedBy(error),
        sent: true,
      })),
    stoppedBy,
  )

  if (outcome.ran) say(t('auto.ran', { who, summary: outcome.summary }), 'positive', 8000)
  else if (outcome.waits) say(outcome.reason, 'alert', 12_000)
  else if (outcome.sent) say(t('auto.stopped', { who, reason: outcome.reason }), 'alert', 12_000)
  else if (outcome.unconfirmedHash)
    say(t('auto.unconfirmed', { who, hash: outcome.unconfirmedHash.slice(0, 10) }), 'alert', 12_000)
  else {
    const refused = isAutopilot ? 'auto.policyRefused' : 'auto.limitsStopped'
    const why = t(outcome.refusal ? refused : 'auto.couldNotBuild', { who, reason: outcome.reason })
    // The reason can be long, and would cover the amount on the panel that opens.
    say(t('auto.left', { who }), 'alert', 12_000, {
      label: t('auto.why'),
      run: () => say(why, 'alert', 12_000),
    })
    return 'review'
  }
  refreshMoney(queryClient)
  return 'over'
}

/** Replaces the message about the step before. */
function say(...message: Parameters<typeof toast>): void {
  for (const { id, kind } of currentToasts()) if (kind === 'info') dropToast(id)
  toast(...message)
}

const stoppedBy = (error: unknown) => ({ ran: false, refusal: false, reason: humanizeError(error) }) as const
