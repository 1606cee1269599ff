import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

const DappApproval = lazyScreen(() => import('./DappApproval.tsx').then((file) => file.DappApproval))

/** It loads the sheet only when a site asks. */
export function ApprovalOverlay() {
  return useSiteQueue(isAsking) ? <DappApproval /> : null
}
