import { create } from 'zustand'

import type { AgentAction } from '#core/agent/agentAction.ts'

export interface ProposalRequest {
  action: AgentAction
  origin: 'link' | 'push' | 'engine'
  /** The first words of the form that opens. */
  why?: string | undefined
}

export const useProposalRequest = create<{ request: ProposalRequest | null }>()(() => ({ request: null }))

/** Puts a proposal from outside the chat before the person; it never runs unattended. It replaces one that still waits. */
export function requestProposal(action: AgentAction, origin: ProposalRequest['origin'], why?: string): void {
  useProposalRequest.setState({ request: { action, origin, why } })
}
