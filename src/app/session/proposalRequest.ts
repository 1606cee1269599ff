import { create } from 'zustand'

import type { AgentAction } from '#core/agent/agentAction.ts'

import { useWalletStore } from './useWalletStore.ts'

export interface ProposalRequest {
  action: AgentAction
  origin: 'link' | 'push' | 'engine'
  /** Whose it is: it may wait for that account's balances. */
  accountId: string | undefined
  /** The first words of the form that opens. */
  why?: string | undefined
}

export const useProposalRequest = create<{ request: ProposalRequest | null }>()(() => ({ request: null }))

/**
 * Puts a proposal from outside the chat before the person, in place of one that still waits. It never runs unattended.
 */
export function requestProposal(action: AgentAction, origin: ProposalRequest['origin'], why?: string): void {
  const accountId = useWalletStore.getState().account?.id
  useProposalRequest.setState({ request: { action, origin, accountId, why } })
}
