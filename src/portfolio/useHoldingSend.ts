import { usePanels } from '#app/navigation/usePanels.ts'

import type { ExternalHolding } from './core/externalHolding.ts'
import { canSendHolding } from './core/holdingSendTarget.ts'

/** `openSend` opens a holding's send screen, and ignores one that has none. */
export function useHoldingSend(): { openSend: (holding: ExternalHolding) => void } {
  const { open } = usePanels()
  return {
    openSend: (holding) => {
      if (canSendHolding(holding)) open('holdingsend', { holding })
    },
  }
}
