// What crosses devices: "ZM", version, kind, hops, expiry (4), chain id (4), body length (2), body. All big-endian.

import { keccak256 } from 'viem'

import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { type Hex, hexToBytes, bytesTo0x } from '#lib/encoding/hex.ts'
import { attempt } from '#lib/attempt.ts'

import { MeshError } from './MeshError.ts'

/**
 * These numbers go over the air as one byte, so changing one breaks reading between devices.
 */
export const KIND = { tx: 1, receipt: 2 } as const
export const STATUS = { sent: 1, confirmed: 2, reverted: 3, refused: 4 } as const
export type MeshStatus = (typeof STATUS)[keyof typeof STATUS]

export interface MeshPacket {
  readonly kind: (typeof KIND)[keyof typeof KIND]
  /** How many more devices it may be handed to. */
  readonly hops: number
  /** Unix seconds after which it is no longer relayed. */
  readonly expiry: number
  readonly chainId: number
  readonly body: Uint8Array
}

/** Unsigned: anybody can make one, so it is hearsay. */
export interface MeshReceipt {
  readonly txHash: Hex
  readonly status: MeshStatus
  /** 0 when not known. */
  readonly block: bigint
  /** Unix seconds. */
  readonly at: number
}

interface Reach {
  readonly hops?: number
  readonly lifetimeS?: number
}

const MAGIC = 0x5a4d
const VERSION = 1
/**
 * 2 + 1 + 1 + 1 + 4 + 4 + 2, the fields ahead of the body.
 */
const HEADER_BYTES = 15
const MAX_TX_BYTES = 1536
/**
 * Hash 32, status 1, block 8 and time 4.
 */
const RECEIPT_BYTES = 45
const MAX_HOPS = 8
const MAX_U32 = 0xffff_ffff
export const MAX_PACKET_BYTES = HEADER_BYTES + MAX_TX_BYTES
/**
 * Seven days, 604,800 seconds. validateTxPacket.ts measures incoming packets by it too.
 */
export const MAX_LIFETIME_S = 168 * 3600

export function encodeMeshPacket({ kind, hops, expiry, chainId, body }: MeshPacket): Uint8Array {
  if (!isKind(kind)) throw new MeshError('kind', 'unknown packet kind')
  // An empty body is refused here because decodeMeshPacket() takes 15 bytes or fewer as too short.
  if (!isWhole(body.length, 1, kind === KIND.tx ? MAX_TX_BYTES : RECEIPT_BYTES))
    throw new MeshError('size', 'packet body is the wrong size')
  if (!isWhole(hops, 0, MAX_HOPS)) throw new MeshError('hops', 'bad hop count')
  if (!isWhole(expiry, 0, MAX_U32)) throw new MeshError('expiry', 'bad expiry')
  if (!isWhole(chainId, 1, MAX_U32)) throw new MeshError('chain', 'bad chain id')
  // The order of these writes is the wire format, and decodeMeshPacket() must read in the same
  // order.
  const header = new ByteWriter('big').u16(MAGIC).u8(VERSION).u8(kind).u8(hops).u32(expiry).u32(chainId)
  return header.u16(body.length).bytes(body).done()
}

/** Doesn't look at the expiry. */
export function decodeMeshPacket(bytes: Uint8Array): MeshPacket {
  if (bytes.length <= HEADER_BYTES) throw new MeshError('short', 'packet is too short')
  const reader = new ByteReader(bytes, 'big')
  if (reader.u16() !== MAGIC) throw new MeshError('magic', 'not a ZELVAR Mesh packet')
  if (reader.u8() !== VERSION) throw new MeshError('version', 'this packet is from a newer ZELVAR')
  // Array elements are evaluated from left to right, so this reads the fields in wire order.
  const [kind, hops, expiry, chainId] = [reader.u8(), reader.u8(), reader.u32(), reader.u32()]
  const length = reader.u16()
  if (!isKind(kind)) throw new MeshError('kind', 'unknown packet kind')
  if (hops > MAX_HOPS) throw new MeshError('hops', 'bad hop count')
  // Header fields are all read by now, so what is left must be exactly the body. Both missing and
  // trailing bytes are refused.
  if (reader.left !== length) throw new MeshError('length', 'packet length does not match its header')
  if (kind === KIND.tx ? length > MAX_TX_BYTES : length !== RECEIPT_BYTES)
    throw new MeshError('size', 'packet body is the wrong size')
  if (chainId === 0) throw new MeshError('chain', 'bad chain id')
  // Copies the body, so that a later change to the input buffer can't reach the packet.
  return { kind, hops, expiry, chainId, body: Uint8Array.from(reader.bytes(length)) }
}

/**
 * Neither checks the transaction nor its size: encodeMeshPacket() refuses a body over 1536 bytes,
 * and validateTxPacket() looks inside.
 */
export function ownTxPacket(signedTx: Hex, chainId: number, nowS: number, reach: Reach = {}): MeshPacket {
  return { kind: KIND.tx, ...reachOf(nowS, reach), chainId, body: hexToBytes(signedTx) }
}

export function buildReceiptPacket(
  { txHash, status, block, at }: MeshReceipt,
  chainId: number,
  nowS: number,
  reach: Reach = {},
): MeshPacket {
  const hash = attempt(() => hexToBytes(txHash))
  // A hash that can't be converted ends in the same error as one of the wrong length.
  if (hash?.length !== 32) throw new MeshError('hash', 'bad transaction hash')
  // Same field order as parseReceiptBody() reads, 45 bytes in all.
  const body = new ByteWriter('big').bytes(hash).u8(status).u64(block).u32(at).done()
  return { kind: KIND.receipt, ...reachOf(nowS, reach), chainId, body }
}

export function parseReceiptBody(body: Uint8Array): MeshReceipt {
  if (body.length !== RECEIPT_BYTES) throw new MeshError('size', 'receipt is the wrong size')
  const reader = new ByteReader(body, 'big')
  const txHash = bytesTo0x(reader.bytes(32))
  const given = reader.u8()
  const status = Object.values(STATUS).find((known) => known === given)
  // No known status is 0, so a falsy result can only mean that nothing matched.
  if (!status) throw new MeshError('status', 'unknown receipt status')
  // The block has to be read before the time: the reader moves on with each call.
  return { txHash, status, block: reader.u64(), at: reader.u32() }
}

/** Hops and expiry are no part of it: a packet stays the same on its way. */
export function meshPacketId({ kind, body }: MeshPacket): string {
  // Over the signed bytes, so it equals the hash that validateTxPacket() returns. A receipt goes
  // by transaction and status instead: two that differ only in block or time share an id. A
  // malformed receipt body throws.
  if (kind === KIND.tx) return keccak256(body)
  const { txHash, status } = parseReceiptBody(body)
  return `r:${txHash}:${status}`
}

/**
 * Asking for 10 hops gives 8. With nowS 1,000,000 and no lifetime given, the expiry is 1,172,800.
 * nowS must be whole seconds, as encodeMeshPacket() refuses a fraction.
 */
function reachOf(nowS: number, { hops = 6, lifetimeS = 48 * 3600 }: Reach) {
  return { hops: Math.min(hops, MAX_HOPS), expiry: nowS + Math.min(lifetimeS, MAX_LIFETIME_S) }
}

const isKind = (kind: number): kind is MeshPacket['kind'] => kind === KIND.tx || kind === KIND.receipt

/**
 * Both bounds are included. NaN and fractions fail, which a plain comparison would let through or
 * miss.
 */
const isWhole = (value: number, least: number, most: number) =>
  Number.isInteger(value) && value >= least && value <= most
