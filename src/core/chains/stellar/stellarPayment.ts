import { sha256 } from '@noble/hashes/sha2.js'

import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** A payment of lumens. Accounts are Ed25519 public keys. */
export interface StellarPaymentFields {
  account: Uint8Array
  destination: Uint8Array
  amountStroops: bigint
  /** Stroops. */
  fee: number
  /** The account's current number; the payment takes the next one. */
  sequence: bigint
  memoText?: string
  /** No ledger that closes later takes it. */
  maxTimeSecs?: number
}

const PASSPHRASES = {
  mainnet: 'Public Global Stellar Network ; September 2015',
  testnet: 'Test SDF Network ; September 2015',
}
export type StellarNetwork = keyof typeof PASSPHRASES

/** Stands before the transaction in what is signed and in what is sent. */
const ENVELOPE_KIND = Uint8Array.of(0, 0, 0, 2)
/** Their count, the key's hint, a length and the signature. */
const ONE_SIGNATURE_BYTES = 4 + 4 + 4 + 64

export function encodeStellarPayment(payment: StellarPaymentFields): Uint8Array {
  const xdr = new ByteWriter('big')
    .u32(0)
    .bytes(payment.account)
    .u32(payment.fee)
    .bytes(int64(payment.sequence + 1n))
  if (payment.maxTimeSecs === undefined) xdr.u32(0)
  else xdr.u32(1).u64(0).u64(payment.maxTimeSecs)
  if (payment.memoText) xdr.u32(1).bytes(sized(utf8ToBytes(payment.memoText)))
  else xdr.u32(0)
  return (
    xdr
      // One operation of the account itself, a payment, in the native asset.
      .u32(1)
      .u32(0)
      .u32(1)
      .u32(0)
      .bytes(payment.destination)
      .u32(0)
      .bytes(int64(payment.amountStroops))
      .u32(0)
      .done()
  )
}

export function stellarSignatureHash(transaction: Uint8Array, network: StellarNetwork): Uint8Array {
  const networkId = sha256(utf8ToBytes(PASSPHRASES[network]))
  return sha256(concatBytes(networkId, ENVELOPE_KIND, transaction))
}

/** The id of the transaction in an envelope with one signature. */
export function stellarEnvelopeHash(envelope: Uint8Array, network: StellarNetwork): Uint8Array {
  return stellarSignatureHash(envelope.subarray(ENVELOPE_KIND.length, -ONE_SIGNATURE_BYTES), network)
}

export function encodeStellarEnvelope(
  transaction: Uint8Array,
  account: Uint8Array,
  signature: Uint8Array,
): Uint8Array {
  return new ByteWriter('big')
    .bytes(ENVELOPE_KIND)
    .bytes(transaction)
    .u32(1)
    .bytes(account.subarray(-4))
    .bytes(sized(signature))
    .done()
}

/** The bytes behind their length, filled up with zeros to a multiple of four. */
function sized(bytes: Uint8Array): Uint8Array {
  const gap = new Uint8Array((4 - (bytes.length % 4)) % 4)
  return new ByteWriter('big').u32(bytes.length).bytes(bytes).bytes(gap).done()
}

function int64(value: bigint): Uint8Array {
  // The chain would read it as a negative number.
  if (value >= 2n ** 63n) throw new RangeError('The number does not fit in 63 bits.')
  return new ByteWriter('big').u64(value).done()
}
