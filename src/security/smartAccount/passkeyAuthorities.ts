// What this device knows of the passkeys that it made or adopted for accounts. None of it is secret.

import { securityKeys } from '#config/storageKeys/security.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { recordList } from '#lib/recordList.ts'

import type { P256Key } from './core/accountAbi.ts'

export interface PasskeyAuthority extends P256Key {
  /** Standard base64, padded. */
  readonly credentialId: string
  readonly keyId: Hex
  /** Checksummed. */
  readonly account: Hex
  readonly createdAt: number
}

const authorities = recordList<PasskeyAuthority>({
  key: securityKeys.passkeyAuthority,
  keep: Infinity,
  // The sign-in passkey may be a key of several accounts.
  idOf: ({ account, keyId }) => `${account}:${keyId}`.toLowerCase(),
  isItem: (value): value is PasskeyAuthority =>
    isRecord(value) &&
    typeof value['credentialId'] === 'string' &&
    isHex(value['keyId']) &&
    isHex(value['account']),
})

export const saveAuthority = authorities.save

export async function accountAuthorityRecords(address: string): Promise<PasskeyAuthority[]> {
  return (await authorities.read()).filter(({ account }) => account.toLowerCase() === address.toLowerCase())
}

const unifiedKeyName = (address: string) => securityKeys.passkeyUnified + address.toLowerCase()

/** The key id of the wallet's sign-in passkey, once it was enrolled on the account. */
export async function readUnifiedKeyId(address: string): Promise<Hex | undefined> {
  const keyId = await kvStore.get(unifiedKeyName(address))
  return isHex(keyId) ? keyId : undefined
}

export const saveUnifiedKeyId = (address: string, keyId: Hex) => kvStore.set(unifiedKeyName(address), keyId)
