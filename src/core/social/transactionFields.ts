// Questions about a transaction that nobody vouches for. The answers are the same on Monad and on Lens Chain.

import { type Hex, isHex } from '#lib/encoding/hex.ts'

export type UncheckedTransaction = Readonly<Record<string, unknown>>

export interface Fees {
  maxFeePerGas: bigint
  maxPriorityFeePerGas: bigint
}

/** All that a persona ever signs. It is built anew from checked fields, so nothing else can ride along. */
export interface PlainTransaction extends Fees {
  type: 'eip1559'
  chainId: number
  to: Hex
  nonce: number
  gas: bigint
  value?: bigint
  data?: Hex
}

const OF_OTHER_TYPES = [
  'gasPrice',
  'accessList',
  'authorizationList',
  'blobs',
  'blobVersionedHashes',
  'sidecars',
  'maxFeePerBlobGas',
  'kzg',
]

export function isPlainCall(request: UncheckedTransaction, alsoWithout: readonly string[] = []): boolean {
  const absent = (field: string) => request[field] === undefined
  return request['type'] === 'eip1559' && OF_OTHER_TYPES.every(absent) && alsoWithout.every(absent)
}

export function isNonce(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}

/** Above zero, and at most `most`. */
export function isUpTo(value: unknown, most: bigint): value is bigint {
  return typeof value === 'bigint' && value > 0n && value <= most
}

export function feesUpTo(request: UncheckedTransaction, most: bigint): Fees | undefined {
  const { maxFeePerGas, maxPriorityFeePerGas } = request
  if (!isUpTo(maxFeePerGas, most)) return undefined
  if (maxPriorityFeePerGas !== 0n && !isUpTo(maxPriorityFeePerGas, maxFeePerGas)) return undefined
  return { maxFeePerGas, maxPriorityFeePerGas }
}

export function carriesValue({ value }: UncheckedTransaction): boolean {
  return value !== undefined && value !== 0n
}

/** An address other than the zero address. */
export function isRecipient(value: unknown): value is Hex {
  return isHex(value, 20) && BigInt(value) !== 0n
}

/** False for an address that isn't set. */
export function isSameAddress(value: unknown, address: string): boolean {
  return isHex(value, 20) && value.toLowerCase() === address.toLowerCase()
}

/** In lower case. Half a byte would be padded when it is serialised, and become another call than the checked one. */
export function callDataOf(value: unknown, leastBytes = 4): Hex | undefined {
  return isHex(value) && value.length >= 2 + 2 * leastBytes ? (value.toLowerCase() as Hex) : undefined
}
