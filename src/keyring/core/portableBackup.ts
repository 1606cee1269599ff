import { gcm } from '@noble/ciphers/aes.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { attempt } from '#lib/attempt.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { importedKeyAddress } from './importedKey.ts'
import { readRecoveryPhrase } from './recoveryPhrase.ts'
import type { ImportedKey, VaultPayload, VaultSeed } from './vaultRecord.ts'

// The wallet's phrases and keys under a key that a passkey gives: 0x01, a 12-byte nonce, AES-256-GCM. The blob lies in
// public, so its length is padded and tells little of how much it holds.
//
// What fails here fails in a sentence of ours: a decoder's own words could quote what was being opened.

const FORMAT = 1
const NONCE_LENGTH = 12
const BLOCK = 512
/** What the place where backups are kept takes, less the format, the nonce and the tag. */
const MOST_FRAMED = 24_547

type Random = (length: number) => Uint8Array

export function sealPortableBackup(
  payload: VaultPayload,
  keyHex: string,
  associatedDataHex: string,
  random: Random,
): Hex {
  const plaintext = framed(portableJson(payload))
  const key = backupKey(keyHex)
  try {
    const nonce = random(NONCE_LENGTH)
    const sealed = gcm(key, nonce, associatedData(associatedDataHex)).encrypt(plaintext)
    return bytesTo0x(concatBytes(Uint8Array.of(FORMAT), nonce, sealed))
  } finally {
    wipe(plaintext, key)
  }
}

/** Wallets and keys get ids of their own here; everything else about them is in the backup, and is checked. */
export function openPortableBackup(
  backupHex: string,
  keyHex: string,
  associatedDataHex: string,
  { newId, now }: { newId: () => string; now: number },
): VaultPayload {
  const blob = fromHex(backupHex)
  if (!blob || blob.length < 1 + NONCE_LENGTH + 16 || blob[0] !== FORMAT)
    throw new UserError('This passkey backup is in a format this app does not know.')
  const key = backupKey(keyHex)
  const bound = associatedData(associatedDataHex)
  const opened = attempt(() =>
    gcm(key, blob.subarray(1, 1 + NONCE_LENGTH), bound).decrypt(blob.subarray(1 + NONCE_LENGTH)),
  )
  wipe(key)
  if (!opened) throw new UserError('This passkey could not open the backup.')
  try {
    return restored(unframed(opened), newId, now)
  } finally {
    wipe(opened)
  }
}

/** Tells whether two wallets hold the same, to whoever knows the salt. */
export function portableDigestOf(payload: VaultPayload, saltHex: string): Hex {
  const salt = fromHex(saltHex)
  if (!salt || salt.length < 16) throw new Error('Digest salt too short')
  const json = portableJson(payload)
  try {
    return bytesTo0x(hmac(sha256, salt, json))
  } finally {
    wipe(json)
  }
}

/** The digest is made of these bytes: neither the order of the fields nor the spacing may ever change. */
function portableJson({ seeds, importedKeys }: VaultPayload): Uint8Array {
  return utf8ToBytes(
    JSON.stringify({
      v: 1,
      seeds: seeds.map(({ name, mnemonic, accountIndices }) => ({ name, mnemonic, accountIndices })),
      keys: importedKeys.map(({ name, kind, secret }) => ({ name, kind, secret })),
    }),
  )
}

function framed(json: Uint8Array): Uint8Array {
  const plaintext = new Uint8Array(Math.ceil((4 + json.length) / BLOCK) * BLOCK)
  plaintext.set(toBigEndian(json.length, 4))
  plaintext.set(json, 4)
  wipe(json)
  if (plaintext.length <= MOST_FRAMED) return plaintext
  wipe(plaintext)
  throw new UserError('This wallet is too large to back up to a passkey (too many wallets or keys).')
}

function unframed(plaintext: Uint8Array): unknown {
  const length = Number(fromBigEndian(plaintext.subarray(0, 4)))
  if (plaintext.length < 4 || length > plaintext.length - 4) throw new UserError('Backup is damaged')
  return attempt(() => JSON.parse(bytesToUtf8(plaintext.subarray(4, 4 + length))))
}

function restored(content: unknown, newId: () => string, createdAt: number): VaultPayload {
  if (
    !isRecord(content) ||
    content['v'] !== 1 ||
    !Array.isArray(content['seeds']) ||
    !Array.isArray(content['keys'])
  )
    throw new UserError('Backup is damaged')
  const seeds = content['seeds'].map((seed, place) => restoredWallet(seed, place, newId()))
  const importedKeys = content['keys'].map((key, place) => restoredKey(key, place, newId()))
  if (seeds.length + importedKeys.length === 0) throw new UserError('Backup is empty')
  return { version: 1, seeds, importedKeys, createdAt }
}

function restoredWallet(seed: unknown, place: number, id: string): VaultSeed {
  const { name, mnemonic, accountIndices } = isRecord(seed) ? seed : {}
  const phrase = attempt(() => readRecoveryPhrase(asText(mnemonic)))
  if (!phrase) throw new UserError('Backup is damaged (a recovery phrase does not check out)')
  const indices = Array.isArray(accountIndices) ? accountIndices.filter(isDerivation) : []
  return {
    id,
    name: shortName(name, `Wallet ${place + 1}`),
    mnemonic: phrase,
    accountIndices: indices.length > 0 ? [...new Set(indices)] : [0],
  }
}

function restoredKey(key: unknown, place: number, id: string): ImportedKey {
  const { name, kind, secret } = isRecord(key) ? key : {}
  if (kind !== 'evm' && kind !== 'solana') throw new UserError('Backup is damaged (unknown key type)')
  const text = asText(secret)
  const wellFormed =
    kind === 'evm'
      ? /^[0-9a-f]{64}$/.test(text)
      : [32, 64].includes(attempt(() => base58ToBytes(text).length) ?? 0)
  // A number that is no key would keep the whole wallet from being listed.
  if (!wellFormed || !attempt(() => importedKeyAddress({ kind, secret: text })))
    throw new UserError('Backup is damaged (an imported key does not check out)')
  return { id, name: shortName(name, `Imported ${place + 1}`), kind, secret: text }
}

function isDerivation(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 0x7fff_ffff
}

function shortName(name: unknown, otherwise: string): string {
  return (asText(name) || otherwise).slice(0, 64)
}

function asText(value: unknown): string {
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''
}

function backupKey(keyHex: string): Uint8Array {
  const key = fromHex(keyHex)
  if (key?.length === 32) return key
  wipe(key)
  throw new Error('Backup key must be 32 bytes')
}

function associatedData(hex: string): Uint8Array {
  const bytes = fromHex(hex)
  if (!bytes) throw new Error('What the backup is bound to must be hex')
  return bytes
}

function fromHex(text: string): Uint8Array | undefined {
  return attempt(() => hexToBytes(text))
}
