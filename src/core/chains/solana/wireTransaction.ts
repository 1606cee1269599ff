// A transaction on the wire: a compact-u16 count, that many signature slots, then the message.

import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'

import { compactU16, readCompactU16 } from './compactU16.ts'

const SIGNATURE_BYTES = 64

export interface WireTransaction {
  readonly sigCount: number
  /** The offset at which the message starts. */
  readonly sigSection: number
  readonly message: Uint8Array
  readonly wire: Uint8Array
}

/** A site's transaction, which may have any number of signers. */
export function splitSignatures(wire: Uint8Array): WireTransaction {
  const reader = new ByteReader(wire, 'little')
  const sigCount = attempt(() => readCompactU16(reader)) ?? Infinity
  const sigSection = reader.position + sigCount * SIGNATURE_BYTES
  if (sigSection >= wire.length) throw new Error('ZELVAR could not read that transaction.')
  return { sigCount, sigSection, message: wire.subarray(sigSection), wire }
}

/** A route provider's transaction, in base64. */
export function splitWireTransaction(base64: string): WireTransaction {
  const wire = decodeBase64Loose(base64)
  const sigCount = wire[0] ?? 0
  if (sigCount === 0) throw new Error('Transaction has no signature slots')
  if (sigCount > 127) throw new Error('Unexpected signature count encoding')
  const sigSection = 1 + sigCount * SIGNATURE_BYTES
  return { sigCount, sigSection, message: wire.subarray(sigSection), wire }
}

/** One for each slot, in the message's order. An empty slot holds zeros. */
export function signaturesOf({ wire, sigCount, sigSection }: WireTransaction): Uint8Array[] {
  return Array.from({ length: sigCount }, (_, slot) => {
    const at = sigSection - (sigCount - slot) * SIGNATURE_BYTES
    return wire.slice(at, at + SIGNATURE_BYTES)
  })
}

/** The message behind empty slots, as nodes take it for a simulation. */
export function unsignedWire(message: Uint8Array, sigCount: number): Uint8Array {
  return concatBytes(compactU16(sigCount), new Uint8Array(sigCount * SIGNATURE_BYTES), message)
}

/** A copy of the wire with one slot filled. The other signers' signatures stay. */
export function withSignature(
  { wire, sigCount, sigSection }: WireTransaction,
  slot: number,
  signature: Uint8Array,
): Uint8Array {
  if (signature.length !== SIGNATURE_BYTES) throw new Error('bad signature length')
  const signed = Uint8Array.from(wire)
  signed.set(signature, sigSection - (sigCount - slot) * SIGNATURE_BYTES)
  return signed
}
