import { encodeCheckedCode } from '#core/privacy/checkedCode.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { keyFaultT as t } from './faultTexts.ts'

const CHECKSUM_DIGITS = 8

/** The payload of a normalised key text that begins with the prefix, once its checksum fits. */
export function checkedPayload(typed: string, prefix: string, bytes: number): Uint8Array<ArrayBuffer> {
  const digits = typed.slice(prefix.length)
  if (digits.length !== 2 * bytes + CHECKSUM_DIGITS || !/^[0-9a-f]*$/.test(digits))
    throw new UserError(t('incomplete'))
  const payload = hexToBytes(digits.slice(0, 2 * bytes))
  if (encodeCheckedCode(prefix, payload) !== typed) throw new UserError(t('checksum'))
  return payload
}
