import { getAddressDecoder, type Address, type EncodedAccount } from '@solana/kit'

import { bytesOf } from './addresses.ts'

export const LOOKUP_TABLE_PROGRAM = 'AddressLookupTab1e1111111111111111111111111' as Address
const HEADER = 56

/** The data of a table that is active and frozen. */
export function encodeLookupTable(addresses: readonly Address[]): Uint8Array {
  const header = Buffer.alloc(HEADER)
  header.writeUInt32LE(1, 0)
  header.writeBigUInt64LE(2n ** 64n - 1n, 4) // never deactivated
  return Buffer.concat([header, ...addresses.map((address) => bytesOf(address) as Uint8Array)])
}

export function readLookupTable({ programAddress, data }: EncodedAccount): Address[] | undefined {
  if (programAddress !== LOOKUP_TABLE_PROGRAM) return undefined
  return Array.from({ length: (data.length - HEADER) / 32 }, (_, index) =>
    getAddressDecoder().decode(data, HEADER + index * 32),
  )
}
