import { whenNoModal } from '#app/session/modalHolds.ts'
import { requestProposal } from '#app/session/proposalRequest.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { tellIfUnsaved } from '#app/ui/tellIfUnsaved.ts'
import { toast } from '#app/ui/toast.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { armedBy, decodeProposeLink, isTokenArmed } from '#orders/watches/armedWatches.ts'

import { intakeT as t } from './texts.ts'

/** Opens the trade for the account that armed the alert. A payload that matches no armed watch is dropped without a word. */
export async function acceptProposal(payload: string, origin: 'link' | 'push'): Promise<void> {
  const action = decodeProposeLink(payload)
  if (!action) return
  const owner = armedBy(action)
  const { accounts, account: open, setActiveAccount } = useWalletStore.getState()
  if (owner && open && ownerOf(open) !== owner) {
    const its = accounts.find((account) => ownerOf(account) === owner)
    if (!its) return toast(t('accountGone'), 'alert', 12_000)
    // A sheet that is at work is not taken away.
    if (isSheetBusy()) await whenNoModal()
    await tellIfUnsaved(setActiveAccount(its.id))
  }
  requestProposal(action, origin)
  // Anybody can make a link; a notification comes only from the service.
  if (origin === 'link' && !isTokenArmed(action)) toast(t('linkChose'), 'alert', 12_000)
}
