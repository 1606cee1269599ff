// Counted in storage, so that neither a reload nor another tab starts the count again.

import { appKeys } from '#config/storageKeys/app.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'

const RECORD = appKeys.failedUnlocks

/** `seen` is what this page counted: it holds where nothing can be stored. */
export async function countFailedUnlock(seen: number): Promise<{ count: number; isTooMany: boolean }> {
  const count = await kvStore.update(RECORD, (stored) => positive(stored) + 1).catch(() => seen + 1)
  // From the record itself: another tab may have changed it.
  const settings = await kvStore.get(appKeys.settings).catch(() => undefined)
  const limit = positive(isRecord(settings) ? settings['panicAfterFails'] : 0)
  return { count, isTooMany: limit > 0 && count >= limit }
}

export async function forgetFailedUnlocks(): Promise<void> {
  await kvStore.del(RECORD).catch(() => undefined)
}

const positive = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0
