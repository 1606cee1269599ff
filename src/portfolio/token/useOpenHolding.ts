import { usePanels } from '#app/navigation/usePanels.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { openTokenDetail } from '#portfolio/useTokenDetailStore.ts'

/** Starknet's are in its own panel. */
export function useOpenHolding(): (holding: ExternalHolding) => void {
  const { open } = usePanels()
  return (holding) => {
    const { starknetToken, name } = holding
    if (starknetToken) openTokenDetail(name === 'Starknet' ? undefined : starknetToken.address)
    else open('holding', { holding })
  }
}
