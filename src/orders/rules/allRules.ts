/*
 * Gathers the stored rules under one key prefix into a single list, leaving out entries that don't
 * pass as a rule.
 */
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { kvStore } from '#lib/kvStore.ts'

import type { OrderRule } from './core/orderRule.ts'
import { isWatched } from './core/ruleState.ts'
import { isStoredRule } from './core/storedRule.ts'

/** Of every account, also while the wallet is locked. */
export const allRules = async (): Promise<readonly OrderRule[]> =>
  (await kvStore.all(`${ordersKeys.rules}:`)).flat().filter(isStoredRule)

export const isAnyWatched = async (): Promise<boolean> => (await allRules()).some(isWatched)
