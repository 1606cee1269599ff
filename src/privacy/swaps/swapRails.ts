import type { PrivacyProvider, SwapRailId } from './core/swapRail.ts'
import { ExolixProvider } from './providers/ExolixProvider.ts'
import { HopPrivacyProvider } from './providers/HopPrivacyProvider.ts'
import { IntentsPrivacyProvider } from './providers/IntentsPrivacyProvider.ts'

export type SwapRails = Readonly<Record<SwapRailId, PrivacyProvider>>

export const swapRails: SwapRails = {
  exolix: new ExolixProvider(),
  intents: new IntentsPrivacyProvider(),
  hop: new HopPrivacyProvider(),
}

/** A record that names no rail is from when the exchange was the only one. */
export const railOf = (id: string | undefined): SwapRailId =>
  id === 'intents' || id === 'hop' ? id : 'exolix'
