// Where a vault's data lies and which key seals it. A bucket's id can be computed only from what its readers know.

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { deriveKey } from '#passwords/core/formats.ts'

import type { VaultCard } from './card.ts'
import type { VaultKeys } from './vaultKeys.ts'

/** October 2026: no vault has anything older. */
const FIRST_MONTH = 681

interface EpochKey {
  readonly epoch: number
  readonly key: Uint8Array
}

export function monthOf(timeMs: number): number {
  const date = new Date(timeMs)
  return (date.getUTCFullYear() - 1970) * 12 + date.getUTCMonth()
}

/** A device whose clock is far behind still writes where the others read. */
export const writingMonth = (timeMs: number): number => Math.max(FIRST_MONTH, monthOf(timeMs))

export function monthsUntil(timeMs: number): number[] {
  return Array.from({ length: writingMonth(timeMs) - FIRST_MONTH + 1 }, (_, at) => FIRST_MONTH + at)
}

export const u32 = (value: number): Uint8Array => toBigEndian(value, 4)

export function bucketId(material: Uint8Array, kind: string, ...context: readonly Uint8Array[]): Hex {
  return bytesTo0x(deriveKey(material, `bucket/${kind}`, context))
}

export const ownBucket = (keys: VaultKeys, month: number): Hex =>
  bucketId(keys.bucketKey, 'own', keys.vaultId, u32(month))

export const inboxBucket = (card: VaultCard, month: number): Hex =>
  bucketId(card.x25519Pub, 'inbox', card.vaultId, u32(month))

export const folderBucket = (folder: string, { epoch, key }: EpochKey, month: number): Hex =>
  bucketId(key, 'folder', hexToBytes(folder), u32(epoch), u32(month))

export const cardBucket = (vaultId: string): Hex => bucketId(hexToBytes(vaultId), 'card')

/** The caller wipes it. */
export const ownSealKey = (keys: VaultKeys): Uint8Array => deriveKey(keys.ownerWrapKey, 'seal/own')

/** The caller wipes it. */
export const entrySealKey = (folder: string, { epoch, key }: EpochKey): Uint8Array =>
  deriveKey(key, 'seal/entry', [hexToBytes(folder), u32(epoch)])
