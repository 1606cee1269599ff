/*
 * Gathers the notes about unsettled private swaps and funding orders into one list; both are
 * looked up at once, and if either lookup fails the whole call does.
 */
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'

import { fundingLedger } from './stealth/funding/fundingLedger.ts'
import { privateSwapOrders } from './swaps/privateSwapOrders.ts'

export async function goesWithWallet(): Promise<LeavingNote[]> {
  const notes = await Promise.all([
    unsettledOrders(privacyKeys.swapOrders, () => privateSwapOrders),
    unsettledOrders(privacyKeys.monFunding, (id) => fundingLedger({ id })),
  ])
  return notes.flat()
}
