// A whole bearer account in one text: its secret, its token and its least deposit. Whoever reads it can take the money.

import { encodeCheckedCode } from '#core/privacy/checkedCode.ts'
import { AMOUNT_BOUND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesTo0x, hexToBytes, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { checkedPayload } from './checkedPayload.ts'
import { keyFaultT as t } from './faultTexts.ts'
import { normalizeKeyText } from './normalizeKeyText.ts'

/**
 * Packed as 32 bytes of secret, 20 of token and 16 of floor, 68 in all, with the floor in
 * big-endian order.
 */
export interface TavriskPayload {
  readonly secret: Uint8Array
  readonly token: string
  readonly floor: bigint
}

const PREFIX = 'tavrisk3-'

export function encodeTavriskText(payload: TavriskPayload): string {
  return encodeCheckedCode(PREFIX, checkTavriskPayload(payload))
}

export function parseTavriskText(text: string): TavriskPayload {
  const typed = normalizeKeyText(text)
  // The more telling refusals come first; under the last one, a Quillane or an earlier key would
  // merely be called no Tavrisk.
  if (typed.startsWith('quillane')) throw new UserError(t('isQuillane'))
  if (typed.startsWith('tavrisk1-')) throw new UserError(t('earlierTavrisk'))
  if (!typed.startsWith(PREFIX)) throw new UserError(t('notTavrisk'))
  const bytes = checkedPayload(typed, PREFIX, 68)
  // slice copies the secret into its own buffer, while the two subarray views are converted at
  // once.
  const payload = {
    secret: bytes.slice(0, 32),
    token: bytesTo0x(bytes.subarray(32, 52)),
    floor: fromBigEndian(bytes.subarray(52)),
  }
  // A right checksum doesn't make the values valid, so they pass the same checks as on encoding.
  // The returned bytes are not needed here.
  checkTavriskPayload(payload)
  return payload
}

/**
 * Checks a payload and returns its 68 bytes, which lets encoding and parsing share one set of
 * rules. A floor of 250000 fills 16 bytes ending in 03 d0 90.
 */
export function checkTavriskPayload({ secret, token, floor }: TavriskPayload): Uint8Array {
  if (secret.length !== 32) throw new UserError(t('notThirtyTwo'))
  // The shape is tested first, because BigInt throws its own error on text that is no number.
  if (!isHex(token, 20) || BigInt(token) === 0n) throw new UserError(t('noToken'))
  if (floor < 0n || floor >= AMOUNT_BOUND) throw new UserError(t('floorRange'))
  return new ByteWriter('big').bytes(secret).bytes(hexToBytes(token)).uint(floor, 16).done()
}
