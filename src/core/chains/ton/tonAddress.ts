import { attempt } from '#lib/attempt.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { crc16 } from '#lib/encoding/crc16.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

const FRIENDLY = /^[UEk][QK][A-Za-z0-9\-_]{46}$/
const RAW = /^-?\d+:[0-9a-fA-F]{64}$/

// Money sent to an account that has no contract yet stays there; with the other flag it would come back.
const NON_BOUNCEABLE = 0x51

/** The address of an account in the basic workchain, for receiving before its contract exists. */
export function tonAddress(accountId: Uint8Array): string {
  return bytesToBase64url(withChecksum(concatBytes(Uint8Array.of(NON_BOUNCEABLE, 0), accountId)))
}

/** Takes the user-friendly form and the raw one. */
export function isValidTonAddress(text: string): boolean {
  const address = text.trim()
  if (!FRIENDLY.test(address)) return RAW.test(address)
  const data = base64urlToBytes(address)
  return equalBytes(withChecksum(data.subarray(0, 34)), data)
}

export interface TonAccount {
  workchain: number
  /** 32 bytes. */
  accountId: Uint8Array
}

/** Takes both forms. Whether a friendly one asks for money to come back is not looked at. */
export function decodeTonAddress(text: string): TonAccount {
  const address = text.trim()
  if (RAW.test(address)) {
    const [workchain, accountId = ''] = address.split(':')
    return { workchain: Number(workchain), accountId: hexToBytes(accountId) }
  }
  const data = attempt(() => base64urlToBytes(address.replaceAll('+', '-').replaceAll('/', '_')))
  if (data?.length !== 36) throw new Error('Invalid TON address')
  if (!equalBytes(withChecksum(data.subarray(0, 34)), data)) throw new Error('Bad TON address checksum')
  return { workchain: new DataView(data.buffer).getInt8(1), accountId: data.slice(2, 34) }
}

function withChecksum(body: Uint8Array): Uint8Array {
  return concatBytes(body, toBigEndian(crc16(body), 2))
}
