export interface LaunchpadVenue {
  name: string
  /** "amm": the pools that curve tokens move to when they graduate. */
  kind: 'curve' | 'amm'
  chainId: 'solana' | 'robinhood' | 'monad'
  /** The name of the curve venue whose tokens graduate into this one. */
  graduatesFrom?: string
}

/** By the venue id that market feeds put into a row's `dex`. */
export const LAUNCHPADS: Readonly<Record<string, LaunchpadVenue>> = {
  'pump-fun': { name: 'Pump.fun', kind: 'curve', chainId: 'solana' },
  pumpswap: { name: 'PumpSwap', kind: 'amm', chainId: 'solana', graduatesFrom: 'Pump.fun' },
  'bags-fm': { name: 'Bags.fm', kind: 'curve', chainId: 'solana' },
  'boop-fun': { name: 'Boop.fun', kind: 'curve', chainId: 'solana' },
  moonshot: { name: 'Moonshot', kind: 'curve', chainId: 'solana' },
  'raydium-launchlab': { name: 'Raydium LaunchLab', kind: 'curve', chainId: 'solana' },
  'meteora-dbc': { name: 'Meteora DBC', kind: 'curve', chainId: 'solana' },
  'daos-fun': { name: 'Daos.fun', kind: 'curve', chainId: 'solana' },
  'virtuals-solana': { name: 'Virtuals', kind: 'curve', chainId: 'solana' },
  'virtuals-robinhood': { name: 'Virtuals', kind: 'curve', chainId: 'robinhood' },
  'nad.fun': { name: 'nad.fun', kind: 'curve', chainId: 'monad' },
  'nad-fun': { name: 'nad.fun', kind: 'amm', chainId: 'monad', graduatesFrom: 'nad.fun' },
  'capricorn-monad': { name: 'nad.fun', kind: 'amm', chainId: 'monad', graduatesFrom: 'nad.fun' },
}

export function launchpadFor(venueId: string): LaunchpadVenue | null {
  return (Object.hasOwn(LAUNCHPADS, venueId) && LAUNCHPADS[venueId]) || null
}
