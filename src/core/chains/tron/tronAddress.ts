import { accepts } from '#core/chains/accepts.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { base58check } from '#lib/encoding/base58check.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

const check = base58check()
const PREFIX = 0x41

/** The address of a 20-byte account, which is made like an EVM one. */
export function tronAddress(accountId: Uint8Array): string {
  return check.encode(concatBytes(Uint8Array.of(PREFIX), accountId))
}

/** 21 bytes: 0x41 and the account. */
export function tronAddressBytes(text: string): Uint8Array {
  const data = base58ToBytes(text.trim())
  if (data.length !== 25) throw new Error('Invalid Tron address length')
  if (data[0] !== PREFIX) throw new Error('Not a Tron address')
  const address = data.slice(0, 21)
  if (!equalBytes(base58ToBytes(check.encode(address)), data)) throw new Error('Bad Tron checksum')
  return address
}

/** 42 digits, starting with 41. */
export function tronAddressToHex(text: string): string {
  return bytesToHex(tronAddressBytes(text))
}

export function isValidTronAddress(text: string): boolean {
  return /^T[1-9A-HJ-NP-Za-km-z]{33}$/.test(text.trim()) && accepts(tronAddressBytes, text)
}

/** The arguments of transfer(address,uint256) in hex, without the function's selector. */
export function trc20TransferParams(to: string, amount: bigint): string {
  return bytesToHex(
    concatBytes(new Uint8Array(12), tronAddressBytes(to).subarray(1), toBigEndian(amount, 32)),
  )
}
