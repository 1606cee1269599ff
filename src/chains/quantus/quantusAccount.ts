import { blake2b } from '@noble/hashes/blake2.js'

import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { quantusAddressToAccountId } from '#core/chains/quantus/quantusAddress.ts'
import { QUANTUS_DECIMALS } from '#core/chains/quantus/quantusUnits.ts'
import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { quantusRpc } from './quantusRpc.ts'

/** Amounts in planck. An account whose `free` is 0 does not exist yet. */
export interface QuantusAccount {
  readonly nonce: number
  readonly free: bigint
  readonly reserved: bigint
  readonly frozen: bigint
  readonly spendable: bigint
}

/** Prefixes of the storage maps, both keyed by account with `blake2_128_concat`. */
const SYSTEM_ACCOUNT = '0x26aa394eea5630e07c48ae0c9558cef7b99d880ec681799c0cf30e8886371da9'
const HIGH_SECURITY = '0x59488c79a8ee45e0e4bf8d94188765af372957bcaf2d621e3597cc17c4a9d71e'
const RECORD_BYTES = 80

export async function getQuantusAccount(address: string, fetch?: Fetch): Promise<QuantusAccount> {
  return decodeQuantusAccount(await readStorage(SYSTEM_ACCOUNT, address, fetch))
}

export function getQuantusBalance(address: string, fetch?: Fetch): Promise<ChainBalance> {
  return chainBalance(QUANTUS_DECIMALS, async () => (await getQuantusAccount(address, fetch)).spendable)
}

/** Such an account may only make delayed, reversible transfers, which this wallet does not sign. */
export async function isQuantusHighSecurity(address: string, fetch?: Fetch): Promise<boolean> {
  return (await readStorage(HIGH_SECURITY, address, fetch)) !== ''
}

export function decodeQuantusAccount(value: string): QuantusAccount {
  const record = hexToBytes(value)
  if (record.length > 0 && record.length < RECORD_BYTES) throw new Error('Unexpected Quantus account layout')
  const uint = (at: number, length = 16) => fromLittleEndian(record.subarray(at, at + length))
  const [free, frozen] = [uint(16), uint(48)]
  return {
    nonce: Number(uint(0, 4)),
    free,
    reserved: uint(32),
    frozen,
    spendable: free > frozen ? free - frozen : 0n,
  }
}

/** The value in hex; "" where there is none. */
async function readStorage(map: string, address: string, fetch: Fetch | undefined): Promise<string> {
  const id = quantusAddressToAccountId(address)
  const key = map + bytesToHex(blake2b(id, { dkLen: 16 })) + bytesToHex(id)
  const value = await quantusRpc('state_getStorage', [key], fetch)
  if (value !== null && typeof value !== 'string')
    throw new TypeError('Quantus RPC: unreadable storage value')
  return value ?? ''
}
