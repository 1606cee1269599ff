import { type AccountRecords, createAccountStores } from '#app/storage/accountStores.ts'

import type { StealthScanState } from './core/scanState.ts'
import type { StealthAccount } from './StealthAccount.ts'

interface StealthRecords extends AccountRecords {
  stealth: StealthScanState
}

const storesOf = ({ keyring }: StealthAccount) => createAccountStores<StealthRecords>(keyring)

/** Empty only before the first scan. One that doesn't open fails: taken for empty, every found payment would be lost. */
export const loadScanState = (account: StealthAccount): Promise<StealthScanState> =>
  storesOf(account).loadStealthScanState(account.accountId)

/** One change at a time, in all tabs. Fails, and writes nothing, when the stored state doesn't open. */
export const updateScanState = (
  account: StealthAccount,
  change: (stored: StealthScanState) => StealthScanState,
): Promise<void> => storesOf(account).saveStealthScanState(account.accountId, change)

export const unreadableBlocks = async (account: StealthAccount): Promise<number> =>
  (await loadScanState(account)).quarantine?.length ?? 0
