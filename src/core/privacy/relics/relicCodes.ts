/*
 * Turns a relic's tag, or its secret and id, into prefixed text and back, checking tags and
 * secrets against the field's range both ways.
 */
import { encodeCheckedCode, parseCheckedCode } from '#core/privacy/checkedCode.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import { inFieldRange, relicTagBytes } from './relicSecrets.ts'

const RECEIVE_CODE_PREFIX = 'relicto1-'
const RELIC_KEY_PREFIX = 'relic1-'

/** Handed out to receive a relic. It holds no secret. */
export function encodeReceiveCode(tag: bigint): string {
  return encodeCheckedCode(RECEIVE_CODE_PREFIX, relicTagBytes(tag))
}

export function parseReceiveCode(text: string): bigint {
  const digits = parseCheckedCode(text, RECEIVE_CODE_PREFIX, 64, 'a Cindreval receive code')
  // 64 hex digits can spell values up to 2^256 − 1, so a well-formed code may still be out of
  // range.
  return inFieldRange(BigInt(`0x${digits}`), 'tag')
}

/** Whoever reads it can take the relic. */
export function encodeRelicKey(secret: bigint, relicId: bigint): string {
  // The id is written as a u64, which bounds it from above.
  if (relicId <= 0n || relicId >= 2n ** 64n) throw new RangeError('relic id out of range')
  const payload = new ByteWriter('big').u256(inFieldRange(secret, 'secret')).u64(relicId).done()
  return encodeCheckedCode(RELIC_KEY_PREFIX, payload)
}

export function parseRelicKey(text: string): { secret: bigint; relicId: bigint } {
  // 80 digits are 40 bytes: 64 digits of secret, then 16 of id.
  const digits = parseCheckedCode(text, RELIC_KEY_PREFIX, 80, 'a relic key')
  return {
    secret: inFieldRange(BigInt(`0x${digits.slice(0, 64)}`), 'secret'),
    relicId: BigInt(`0x${digits.slice(64)}`),
  }
}
