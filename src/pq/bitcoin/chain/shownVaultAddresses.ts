import { pqBitcoinKeys } from '#config/storageKeys/pqBitcoin.ts'
import { recordList } from '#lib/recordList.ts'

import type { PqbtcPublicNetwork } from './pqbtcNetworks.ts'

/** Every scan looks at one more unused key than that. */
const KEEP = 3

/** Somebody may have one and pay it tomorrow, so the next visit shows another: of two deposits to one, one would be lost. */
export const shownVaultAddresses = (accountId: string, network: PqbtcPublicNetwork) =>
  recordList<string>({
    key: `${pqBitcoinKeys.shown}${accountId}:${network}`,
    keep: KEEP,
    idOf: (address) => address,
    isItem: (value) => typeof value === 'string',
  })
