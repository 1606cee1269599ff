import { getFeeCoin } from '#app/session/feeCoinRequest.ts'
import { toast } from '#app/ui/toast.ts'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'

import type { Trouble } from './flow.ts'
import { flowT } from './texts.ts'

/** In passing, for what has no room for words; with the way on where a coin for fees is missing. */
export function tellTrouble({ why, feeOn }: Trouble): void {
  const act = feeOn && { label: flowT('getCoin', feeCoinOf(feeOn.network)), run: () => getFeeCoin(feeOn) }
  toast(why, 'alert', 6000, act)
}
