import { create } from 'zustand'

import type { AgentAction } from '#core/agent/agentAction.ts'

import { useWalletStore } from './useWalletStore.ts'

/** Why a form opens by itself. */
export interface OpeningReason {
  /** Its first words: "Your stop at $3,000 was hit." */
  why: string
  /** In dollars, of the coin that a rule sells, as it was read a moment ago. What home knows may be older. */
  hitPrice?: number | undefined
  /** How far the price may move: what the rule was armed with. */
  slippageBps?: number | undefined
}

export interface ProposalRequest {
  action: AgentAction
  origin: 'link' | 'push' | 'engine'
  /** Whose it is: it may wait for that account's balances. */
  accountId: string | undefined
  reason?: OpeningReason | undefined
}

export const useProposalRequest = create<{ request: ProposalRequest | null }>()(() => ({ request: null }))

/**
 * Puts a proposal from outside the chat before the person, in place of one that still waits. It never runs unattended.
 */
export function requestProposal(
  action: AgentAction,
  origin: ProposalRequest['origin'],
  reason?: OpeningReason,
): void {
  const accountId = useWalletStore.getState().account?.id
  useProposalRequest.setState({ request: { action, origin, accountId, reason } })
}
