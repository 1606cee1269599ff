/*
 * Turns a proposed action and its state into the props of a proposal card. Spent, unattended and
 * switched off are decided by the caller; here they just select the note, the button text and
 * whether the card still counts as usable.
 */
import type { IconName } from '#app/ui/icons.ts'
import { ProposalCard } from '#app/ui/talk/ProposalCard.tsx'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { AGENT_TOOLS, isAgentTool } from '#core/agent/agentTools.ts'
import type { AgentToolGroup } from '#core/agent/toolLists.ts'

import { proposalButton, proposalSentence } from './proposalSentence.ts'
import { useChatT } from './texts.ts'

/**
 * The Record type demands an icon for each tool group, so a new group won't compile without one.
 * An action whose tool isn't in the list gets the navigate icon.
 */
const ICONS: Record<AgentToolGroup, IconName> = {
  know: 'search',
  trade: 'trade',
  earn: 'sprout',
  move: 'send',
  'cross-chain': 'globe',
  automate: 'bell',
  navigate: 'go',
}

export function AgentProposal({
  action,
  unattended,
  spent,
  switchedOff,
  newest,
  onPress,
}: {
  action: AgentAction
  unattended: boolean
  spent: boolean
  /** Its tool was switched off after the proposal. */
  switchedOff: boolean
  newest: boolean
  onPress: () => void
}) {
  const t = useChatT()
  const { tool, amount, from } = action
  // An amount of 5 from MON reads as 5 MON; without a from the amount stands alone.
  const runNow = amount
    ? t('tab.chat.runNowAmount', { amount: from ? `${amount} ${from}` : amount })
    : t('tab.chat.runNow')
  const note = unattended || spent ? 'tab.chat.noReview' : 'tab.chat.nothingMoves'
  return (
    <ProposalCard
      icon={ICONS[isAgentTool(tool) ? AGENT_TOOLS[tool].group : 'navigate']}
      title={proposalSentence(action)}
      note={t(switchedOff ? 'tab.chat.switchedOff' : note)}
      button={spent ? t('tab.chat.sentAuto') : unattended ? runNow : proposalButton(action)}
      newest={newest}
      unattended={unattended || spent}
      spent={spent || switchedOff}
      onPress={onPress}
    />
  )
}
