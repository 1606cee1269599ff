import { accepts } from '#core/chains/accepts.ts'
import { attempt } from '#lib/attempt.ts'
import { toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base32ToBytes, bytesToBase32 } from '#lib/encoding/base32.ts'
import { crc16 } from '#lib/encoding/crc16.ts'

// The version byte of an Ed25519 public key; it makes the text start with G.
const ACCOUNT = 48

/** The address of a 32-byte Ed25519 public key. */
export function stellarAddress(publicKey: Uint8Array): string {
  return bytesToBase32(withChecksum(concatBytes(Uint8Array.of(ACCOUNT), publicKey)))
}

/** The 32-byte Ed25519 public key. */
export function decodeStellarAddress(text: string): Uint8Array {
  const data = attempt(() => base32ToBytes(text.trim().toUpperCase()))
  if (data?.length !== 35) throw new Error('Invalid Stellar address length')
  if (data[0] !== ACCOUNT) throw new Error('Not a Stellar ed25519 public address')
  if (!equalBytes(withChecksum(data.subarray(0, 33)), data)) throw new Error('Bad Stellar checksum')
  return data.slice(1, 33)
}

export function isValidStellarAddress(text: string): boolean {
  return /^G[A-Z2-7]{55}$/.test(text.trim().toUpperCase()) && accepts(decodeStellarAddress, text)
}

function withChecksum(body: Uint8Array): Uint8Array {
  return concatBytes(body, toLittleEndian(crc16(body), 2))
}
