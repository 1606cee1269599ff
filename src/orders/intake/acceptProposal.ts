import { requestProposal } from '#app/session/proposalRequest.ts'
import { toast } from '#app/ui/toast.ts'
import { decodeProposeLink, isTokenArmed } from '#orders/watches/armedWatches.ts'

import { intakeT as t } from './texts.ts'

/** A payload that matches no armed watch is dropped without a word. */
export function acceptProposal(payload: string, origin: 'link' | 'push'): void {
  const action = decodeProposeLink(payload)
  if (!action) return
  requestProposal(action, origin)
  // Anybody can make a link; a notification comes only from the service.
  if (origin === 'link' && !isTokenArmed(action)) toast(t('linkChose'), 'alert', 12_000)
}
