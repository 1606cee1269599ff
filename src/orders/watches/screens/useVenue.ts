import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import type { WatchPrefill } from '#orders/panelArgs.ts'
import { type Venue, VENUES } from '#orders/watches/watchRequests.ts'

import { useFields } from './useFields.ts'

/** Each network keeps its own amount to buy with. */
export function useVenue({ chain, amount }: WatchPrefill) {
  const home = useSettingsStore((settings) => settings.settlementChain)
  const wanted = chain === 'monad' || chain === 'solana' ? chain : home
  const [venue, setVenue] = useState<Venue>(wanted === 'solana' ? 'solana' : 'monad')
  // What can't be read is not the usual amount.
  const proposed = (to: Venue) =>
    amount !== undefined && to === (chain === 'solana' ? chain : 'monad')
      ? normalizeAmountText(amount)
      : VENUES[to].usualBuy
  const { field } = useFields({ monad: proposed('monad'), solana: proposed('solana') })
  return { venue, setVenue, symbol: VENUES[venue].symbol, buy: field(venue) }
}
