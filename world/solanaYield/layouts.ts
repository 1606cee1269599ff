// What the models share: fields at offsets, accounts of their own, and Anchor's dispatch by name.

import { createHash } from 'node:crypto'

import { getCreateAccountInstruction } from '@solana-program/system'
import { getTransferInstruction } from '@solana-program/token'
import { createNoopSigner, getAddressDecoder, type Address } from '@solana/kit'

import { bytesOf } from '#world/solana/addresses.ts'
import { ProgramError, type Model, type Runtime } from '#world/solana/models.ts'

export const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v' as Address

/** By offset: an address, or a little-endian number with its width in bytes. */
type Fields = Readonly<Record<number, Address | readonly [value: bigint | number, width: number]>>

/**
 * Writes into `data` itself and returns that same buffer. A number has to fit its width: padding
 * only lengthens the hex, so a larger value would run over the field behind it.
 */
export function withFields(data: Buffer, fields: Fields): Buffer {
  for (const [offset, field] of Object.entries(fields)) {
    // `[1000, 8]` becomes the hex 00000000000003e8 and, reversed, the bytes e8 03 followed by six
    // zeros.
    const bytes =
      typeof field === 'string'
        ? bytesOf(field)
        : Buffer.from(field[0].toString(16).padStart(field[1] * 2, '0'), 'hex').reverse()
    data.set(bytes, Number(offset))
  }
  return data
}

/**
 * `Buffer.from` copies the slice, so reversing it leaves the caller's bytes as they are. With the
 * `0x0` prefix an empty slice, from beyond the end of the data, reads as 0 instead of throwing a
 * syntax error.
 */
export const uintAt = (data: Buffer, offset: number, width = 8): bigint =>
  BigInt(
    `0x0${Buffer.from(data.subarray(offset, offset + width))
      .reverse()
      .toString('hex')}`,
  )

export const keyAt = (data: Buffer, offset: number): Address => getAddressDecoder().decode(data, offset)

/**
 * A copy, so changes to it reach the account only when they are written back, as `update` does.
 */
export const dataOf = ({ read }: Runtime, address: Address): Buffer => Buffer.from(read(address).data)

export function update(runtime: Runtime, address: Address, fields: Fields): void {
  runtime.write({ ...runtime.read(address), data: withFields(dataOf(runtime, address), fields) })
}

/** Opens a derived account of the program, with the rent that the payer gives. */
export function open(
  runtime: Runtime,
  programAddress: Address,
  payer: Address,
  address: Address,
  space: number,
): void {
  // For 2312 bytes this comes to (128 + 2312) * 6960 = 16,982,400 lamports.
  const account = {
    newAccount: createNoopSigner(address),
    space,
    lamports: (128 + space) * 6960,
    programAddress,
  }
  // A derived address has no key to sign with, so it is listed beside the call as one the program
  // signs for.
  runtime.call(getCreateAccountInstruction({ payer: createNoopSigner(payer), ...account }), [address])
}

/** `own` when the authority is the program's derived address. */
export function transfer(
  { call }: Runtime,
  [source, destination, authority]: readonly [Address, Address, Address],
  amount: bigint,
  own = false,
): void {
  call(
    getTransferInstruction({ source, destination, authority: createNoopSigner(authority), amount }),
    own ? [authority] : [],
  )
}

export function demand(holds: boolean, message: string): void {
  if (!holds) throw new ProgramError(6000, `AnchorError occurred. Error Message: ${message}.`)
}

/** The instruction has these accounts at these positions. */
export function demandAccounts({ account }: Runtime, expected: Readonly<Record<number, string>>): void {
  for (const [index, address] of Object.entries(expected))
    demand(account(Number(index)) === address, `Account ${index} is not ${address}`)
}

export function anchorProgram(
  handlers: Readonly<Record<string, (runtime: Runtime, args: Buffer) => void>>,
): Model {
  return ({ data = new Uint8Array() }, runtime) => {
    const bytes = Buffer.from(data)
    // An instruction is known by the first eight bytes of this hash. Data with fewer bytes matches
    // no handler and ends in the error below.
    const isCalled = (name: string) =>
      createHash('sha256').update(`global:${name}`).digest().subarray(0, 8).equals(bytes.subarray(0, 8))
    const handler = Object.entries(handlers).find(([name]) => isCalled(name))?.[1]
    if (!handler) throw new ProgramError('InvalidInstructionData')
    // Handlers count their offsets from behind the eight bytes, so a leading amount is at 0.
    handler(runtime, bytes.subarray(8))
  }
}
