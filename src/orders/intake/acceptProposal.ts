import { requestProposal } from '#app/session/proposalRequest.ts'
import { decodeProposeLink } from '#orders/watches/armedWatches.ts'

/** A payload that matches no armed watch is dropped without a word. */
export function acceptProposal(payload: string, origin: 'link' | 'push'): void {
  const action = decodeProposeLink(payload)
  if (action) requestProposal(action, origin)
}
