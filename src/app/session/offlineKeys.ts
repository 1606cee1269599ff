// Offline confidential keys that the person unlocked for this session. They are in memory only, by address.

import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'

import { onLock, onWipe } from './sessionHooks.ts'

const keys = new Map<string, ConfidentialKeys>()

export function keepOfflineKey(address: string, key: ConfidentialKeys): void {
  // Hooked in here, so that no key can be kept without them. Adding the same function again changes nothing.
  onLock(forgetOfflineKeys)
  onWipe(forgetOfflineKeys)
  keys.set(address.toLowerCase(), key)
}

export function offlineKeyOf(address: string): ConfidentialKeys | undefined {
  return keys.get(address.toLowerCase())
}

export function hasOfflineKey(address: string): boolean {
  return keys.has(address.toLowerCase())
}

/** For one address, or for all. */
export function forgetOfflineKeys(address?: string): void {
  if (address === undefined) keys.clear()
  else keys.delete(address.toLowerCase())
}
