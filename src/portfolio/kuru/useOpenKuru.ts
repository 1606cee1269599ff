import { usePanels } from '#app/navigation/usePanels.ts'
import { launchpads } from '#config/deployment/launchpads.ts'

import { kuru2MarketForToken, KURU2_CHAIN, KURU2_NATIVE } from './core/kuru2Markets.ts'

interface Token {
  readonly chainId: string
  readonly address: string
}

/**
 * For a token with a Kuru order book, the function that opens it. The address decides, never the symbol, which anybody
 * can take; MON is also traded wrapped.
 */
export function useOpenKuru(): (token: Token) => (() => void) | undefined {
  const { open, has } = usePanels()
  return ({ chainId, address }) => {
    const isMon =
      address === 'native' || address.toLowerCase() === launchpads.nadFunContracts.WMON.toLowerCase()
    const market = kuru2MarketForToken(isMon ? KURU2_NATIVE : address)
    if (chainId !== KURU2_CHAIN || !market || !has('kuru')) return undefined
    return () => open('kuru', { initialMarket: market.id })
  }
}
