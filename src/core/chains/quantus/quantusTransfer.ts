import { blake2b } from '@noble/hashes/blake2.js'

import { quantus } from '#config/deployment/quantus.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

// A transfer as chains of this family write it (the fourth version of their extrinsics).

export interface QuantusTransferFields {
  /** 32 bytes. */
  recipient: Uint8Array
  /** Planck, as the tip. */
  amount: bigint
  /** Refuses to leave the sender with too little to go on existing. */
  keepAlive: boolean
  nonce: number
  tip: bigint
  /** Blocks for which the transfer stays valid, counted from `blockNumber`. */
  period: number
  blockNumber: number
  genesisHash: string
  /** The hash of the block at `blockNumber`. */
  blockHash: string
  specVersion: number
  transactionVersion: number
}

const SIGNED_VERSION_4 = 0x84
const ACCOUNT = Uint8Array.of(0)
const NO_METADATA_HASH = Uint8Array.of(0)
/** The first, and so far only, kind of signature there. It carries the key, of which the account is a hash. */
const ML_DSA = Uint8Array.of(0)
const LONGEST_PAYLOAD = 256

export function quantusSigningPayload(transfer: QuantusTransferFields): Uint8Array {
  const payload = new ByteWriter('little')
    .bytes(encodeCall(transfer))
    .bytes(encodeExtension(transfer))
    .u32(transfer.specVersion)
    .u32(transfer.transactionVersion)
    .bytes(hash(transfer.genesisHash))
    .bytes(hash(transfer.blockHash))
    .bytes(NO_METADATA_HASH)
    .done()
  return payload.length > LONGEST_PAYLOAD ? blake2b(payload, { dkLen: 32 }) : payload
}

export function encodeQuantusExtrinsic(
  transfer: QuantusTransferFields,
  sender: { accountId: Uint8Array; publicKey: Uint8Array; signature: Uint8Array },
): Uint8Array {
  const body = concatBytes(
    Uint8Array.of(SIGNED_VERSION_4),
    ACCOUNT,
    sender.accountId,
    ML_DSA,
    sender.signature,
    sender.publicKey,
    encodeExtension(transfer),
    encodeCall(transfer),
  )
  return concatBytes(compact(body.length), body)
}

function encodeCall({ keepAlive, recipient, amount }: QuantusTransferFields): Uint8Array {
  const { balancesPallet, transferKeepAlive, transferAllowDeath } = quantus
  const call = keepAlive ? transferKeepAlive : transferAllowDeath
  if (amount >> 128n > 0n) throw new RangeError('No such amount of Quantus coins')
  return concatBytes(Uint8Array.of(balancesPallet, call), ACCOUNT, recipient, compact(amount))
}

function encodeExtension({ period, blockNumber, nonce, tip }: QuantusTransferFields): Uint8Array {
  return concatBytes(mortalEra(period, blockNumber), compact(nonce), compact(tip), NO_METADATA_HASH)
}

/** Two bytes: how long a transfer lives, 4 to 4096 blocks in powers of two, and where in that time the block stands. */
export function mortalEra(period: number, blockNumber: number): Uint8Array {
  const exponent = Math.max(2, Math.ceil(Math.log2(period)))
  return toLittleEndian((exponent - 1) | ((blockNumber % 2 ** exponent) << 4), 2)
}

/** A whole number in as few bytes as it needs, the first of which says how many. */
export function compact(value: bigint | number): Uint8Array {
  const number = BigInt(value)
  if (number < 2n ** 6n) return toLittleEndian(number << 2n, 1)
  if (number < 2n ** 14n) return toLittleEndian((number << 2n) | 1n, 2)
  if (number < 2n ** 30n) return toLittleEndian((number << 2n) | 2n, 4)
  const length = Math.ceil(number.toString(16).length / 2)
  return concatBytes(Uint8Array.of(((length - 4) << 2) | 3), toLittleEndian(number, length))
}

function hash(text: string): Uint8Array {
  const bytes = hexToBytes(text)
  if (bytes.length !== 32) throw new Error('Not a block hash')
  return bytes
}
