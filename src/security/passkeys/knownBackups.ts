// The backups that this device has written or opened. Any other may hold keys that exist nowhere else.

import { keccak256 } from 'viem'

import { securityKeys } from '#config/storageKeys/security.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { recordList } from '#lib/recordList.ts'

const hashes = recordList<string>({
  key: securityKeys.knownPasskeyBackups,
  keep: 200,
  idOf: (hash) => hash,
  isItem: (value) => typeof value === 'string',
})

export const noteKnownBackup = (blob: Hex): Promise<void> => hashes.add(keccak256(blob))

export const isKnownBackup = async (blob: Hex): Promise<boolean> =>
  (await hashes.read()).includes(keccak256(blob))
