import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { type ProtoField, readProto } from '#core/chains/protobuf.ts'
import { UserError } from '#lib/UserError.ts'

/** What a transaction of one contract does. Addresses are 42 hex digits. */
export interface TronContract {
  /** 1 sends TRX, 31 calls a smart contract. */
  type: bigint
  owner: string
  /** The recipient or the contract. */
  addr: string
  /** Sun. */
  amount: bigint
  data: string
}

type Kind = 'number' | 'bytes'
type Shape = Readonly<Record<number, Kind>>

// Every field that such transactions have. Which block they refer to, how long they are valid and what a call may
// cost are not ours to judge.
const TRANSACTION: Shape = {
  1: 'bytes',
  3: 'number',
  4: 'bytes',
  8: 'number',
  11: 'bytes',
  14: 'number',
  18: 'number',
}
const CONTRACT: Shape = { 1: 'number', 2: 'bytes' }
const PARAMETER: Shape = { 1: 'bytes', 2: 'bytes' }
const VALUE: Shape = { 1: 'bytes', 2: 'bytes', 3: 'number', 4: 'bytes' }

/** The two types are told twice, and the second time by name. */
const NAMES = new Map([
  [1n, 'TransferContract'],
  [31n, 'TriggerSmartContract'],
])

/** Reads the raw data that a node built. The caller compares every part of it with what was asked for. */
export function readTronContract(rawDataHex: string): TronContract {
  const contract = readMessage(hexToBytes(rawDataHex), TRANSACTION).bytes(11)
  if (!contract) throw new UserError('Refusing to sign: no contract in transaction.')
  const { number, bytes } = readMessage(contract, CONTRACT)
  const type = number(1)
  const parameter = bytes(2)
  if (!parameter) throw new UserError('Refusing to sign: malformed contract.')
  const { bytes: part } = readMessage(parameter, PARAMETER)
  const value = part(2)
  const name = NAMES.get(type)
  if (!value || (name && !equalBytes(part(1) ?? value, utf8ToBytes(`type.googleapis.com/protocol.${name}`))))
    throw new UserError('Refusing to sign: malformed contract parameter.')
  const call = readMessage(value, VALUE)
  const hex = (field: number) => bytesToHex(call.bytes(field) ?? new Uint8Array())
  return { type, owner: hex(1), addr: hex(2), amount: call.number(3), data: hex(4) }
}

/** Until when the transaction is valid, and the most that a call may burn. */
export function readTronLimits(rawDataHex: string): { expiresAtMs: number; feeLimitSun: bigint } {
  const { number } = readMessage(hexToBytes(rawDataHex), TRANSACTION)
  return { expiresAtMs: Number(number(8)), feeLimitSun: number(18) }
}

/**
 * The chain takes the last of a repeated field, and other readers the first. A message that could be read in two ways
 * is refused, and so is one that holds more than we know.
 */
function readMessage(message: Uint8Array, shape: Shape) {
  const fields = new Map<number, ProtoField['value']>()
  for (const { field, value } of readProto(message)) {
    const kind: Kind = typeof value === 'bigint' ? 'number' : 'bytes'
    if (fields.has(field)) throw new UserError('Refusing to sign: the transaction says something twice.')
    if (shape[field] !== kind)
      throw new UserError('Refusing to sign: the transaction holds something that ZELVAR does not know.')
    fields.set(field, value)
  }
  return {
    number: (field: number) => {
      const value = fields.get(field)
      return typeof value === 'bigint' ? value : 0n
    },
    bytes: (field: number) => {
      const value = fields.get(field)
      return typeof value === 'bigint' ? undefined : value
    },
  }
}
