// What the vault's binary and JSON formats share.

import { sha256 } from '@noble/hashes/sha2.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { KOVRA_SALT } from '#keyring/core/recoverySeedKeyFromWallet.ts'
import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'

import { LAYOUT_VERSION, MAX_VAULT_INDEX } from './constants.ts'

/** A four-letter magic and one byte. */
export const HEAD_BYTES = 5
export const MAX_EPOCH = 0xffffffff

export function head(magic: string, byte = LAYOUT_VERSION): Uint8Array {
  return concatBytes(utf8ToBytes(magic), Uint8Array.of(byte))
}

export function startsWith(bytes: Uint8Array, prefix: Uint8Array): boolean {
  return equalBytes(bytes.subarray(0, prefix.length), prefix)
}

export const isZero = (bytes: Uint8Array): boolean => bytes.every((byte) => byte === 0)

/** "kovra/v1/<name>" and the fields. All but the last field have a fixed length, so no two inputs collide. */
export function labelled(name: string, ...fields: readonly Uint8Array[]): Uint8Array {
  return concatBytes(utf8ToBytes(`kovra/v1/${name}`), ...fields)
}

/** HKDF-SHA256 with the vault's salt and the info "kovra/v1/<name>", followed by the context. */
export function deriveKey(
  material: Uint8Array,
  name: string,
  context: readonly Uint8Array[] = [],
  length = 32,
): Uint8Array {
  return hkdfSha256(material, { salt: KOVRA_SALT, info: labelled(name, ...context), length })
}

export const digestOf = (bytes: Uint8Array): string => bytesToHex(sha256(bytes))

export const jsonBytes = (value: unknown): Uint8Array => utf8ToBytes(JSON.stringify(value))

/** `undefined` for invalid UTF-8 or JSON. */
export const parseJson = (bytes: Uint8Array): unknown =>
  attempt((): unknown => JSON.parse(bytesToUtf8(bytes)))

export const newId = (rng: RandomBytes): string => bytesToHex(rng(16))

/** Names a vault, folder, item or device: 16 bytes in lower-case hex. */
export const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{32}$/.test(value)

/** A key or a digest: 32 bytes in lower-case hex. */
export const isHex32 = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)

export function isWhole(value: unknown, least = 0, most = Number.MAX_SAFE_INTEGER): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most
}

export function checkVaultIndex(index: number): void {
  if (!isWhole(index, 0, MAX_VAULT_INDEX)) throw new Error('vault index must be an integer in [0, 2^31-1]')
}

/** By code unit, so that every device orders alike whatever its locale. */
export const compareText = (a: string, b: string): number => Number(a > b) - Number(a < b)
