// The Android app has an engine of its own for Zcash's shielded money.

import { appKeys } from '#config/storageKeys/app.ts'
import { isRecord } from '#lib/isRecord.ts'

import { askPlugin } from './nativeShell.ts'

const PLUGIN = 'ZelvarZcash'
const ACCOUNTS = appKeys.zcashNativeAccounts

let available: Promise<boolean> | undefined

/** Asked once: it doesn't change while the page lives. */
export function zcashNativeAvailable(): Promise<boolean> {
  available ??= askPlugin(PLUGIN, 'available').then(
    (answer) => isRecord(answer) && answer['available'] === true,
  )
  return available
}

export function nativeZcashAccountOf(accountId: string): string | null {
  const id = stored()[accountId]
  return typeof id === 'string' && /^[0-9a-f-]{36}$/i.test(id) ? id : null
}

export function setNativeZcashAccount(accountId: string, engineId: string): void {
  try {
    localStorage.setItem(ACCOUNTS, JSON.stringify({ ...stored(), [accountId]: engineId }))
  } catch {
    // The engine finds the account again by its keys.
  }
}

export async function wipeNativeZcash(): Promise<void> {
  try {
    localStorage.removeItem(ACCOUNTS)
  } catch {
    // Without storage there is nothing to remove.
  }
  await askPlugin(PLUGIN, 'wipe')
}

function stored(): Readonly<Record<string, unknown>> {
  try {
    const accounts: unknown = JSON.parse(localStorage.getItem(ACCOUNTS) ?? '{}')
    return isRecord(accounts) ? accounts : {}
  } catch {
    return {}
  }
}
