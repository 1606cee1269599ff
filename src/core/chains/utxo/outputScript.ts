import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { base58check } from '#lib/encoding/base58check.ts'
import { fromSegwitAddress } from '#lib/encoding/bech32.ts'
import { UserError } from '#lib/UserError.ts'

import { decodeCashAddr } from './cashAddr.ts'

// The script that pays an address, one function a coin. Each throws on an address of another coin or form.

const check = base58check()

export function bitcoinOutputScript(address: string): Uint8Array {
  return segwitOrLegacy(address.trim(), { name: 'Bitcoin', hrp: 'bc', key: 0, scripts: [5] })
}

export function litecoinOutputScript(address: string): Uint8Array {
  // 5 is how script addresses were written before they got a number of their own.
  return segwitOrLegacy(address.trim(), { name: 'Litecoin', hrp: 'ltc', key: 48, scripts: [50, 5] })
}

export function dogecoinOutputScript(address: string): Uint8Array {
  return legacy(address.trim(), { name: 'Dogecoin', key: 30, scripts: [22] })
}

export function bitcoinCashOutputScript(address: string): Uint8Array {
  const text = address.trim()
  if (/^[13][^:]*$/.test(text)) return legacy(text, { name: 'Bitcoin Cash', key: 0, scripts: [5] })
  const { kind, hash } = decodeCashAddr(text)
  return kind === 0 ? payToKeyHash(hash) : payToScriptHash(hash)
}

const UNSUPPORTED_ZCASH = "Unsupported Zcash address (shielded addresses can't receive transparent sends)"

/** Sprout, Sapling and unified addresses: people do paste them, and should read why they don't work. */
export const isShieldedZcashAddress = (text: string): boolean => /^(?:zc|zs1|u1)/i.test(text.trim())

/** Transparent addresses only. */
export function zcashOutputScript(address: string): Uint8Array {
  const text = address.trim()
  if (isShieldedZcashAddress(text)) throw new UserError(UNSUPPORTED_ZCASH)
  const payload = check.decode(text)
  if (payload.length !== 22) throw new Error('Invalid Zcash address')
  const hash = payload.subarray(2)
  if (payload[0] === 0x1c && payload[1] === 0xb8) return payToKeyHash(hash)
  if (payload[0] === 0x1c && payload[1] === 0xbd) return payToScriptHash(hash)
  throw new UserError(UNSUPPORTED_ZCASH)
}

/** 76 A9 14 … 88 AC */
export function payToKeyHash(hash: Uint8Array): Uint8Array {
  return concatBytes(Uint8Array.of(0x76, 0xa9, 20), hash, Uint8Array.of(0x88, 0xac))
}

/** A9 14 … 87 */
export function payToScriptHash(hash: Uint8Array): Uint8Array {
  return concatBytes(Uint8Array.of(0xa9, 20), hash, Uint8Array.of(0x87))
}

export function payToWitness(version: number, program: Uint8Array): Uint8Array {
  return concatBytes(Uint8Array.of(version === 0 ? 0 : 0x50 + version, program.length), program)
}

interface LegacyCoin {
  name: string
  /** Version bytes of the addresses of keys and scripts. */
  key: number
  scripts: readonly number[]
}

function legacy(address: string, coin: LegacyCoin): Uint8Array {
  const payload = check.decode(address)
  const hash = payload.subarray(1)
  if (hash.length !== 20) throw new Error(`Invalid ${coin.name} address`)
  const [version = -1] = payload
  if (version === coin.key) return payToKeyHash(hash)
  if (coin.scripts.includes(version)) return payToScriptHash(hash)
  throw new Error(`Unsupported ${coin.name} address`)
}

function segwitOrLegacy(address: string, coin: LegacyCoin & { hrp: string }): Uint8Array {
  if (!address.toLowerCase().startsWith(`${coin.hrp}1`)) return legacy(address, coin)
  const { prefix, version, program } = fromSegwitAddress(address)
  if (prefix !== coin.hrp) throw new Error(`Unsupported ${coin.name} address`)
  return payToWitness(version, program)
}
