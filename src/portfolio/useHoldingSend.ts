import { usePanels } from '#app/navigation/usePanels.ts'

import type { ExternalHolding } from './core/externalHolding.ts'
import { canSendHolding } from './core/holdingSendTarget.ts'

/** Ignores a holding that has no send screen. */
export function useHoldingSend(): { openSend: (holding: ExternalHolding) => void } {
  const { open } = usePanels()
  return {
    openSend: (holding) => {
      if (canSendHolding(holding)) open('holdingsend', { holding })
    },
  }
}
