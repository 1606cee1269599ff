/*
 * Defines the part of a receipt that a proof makes public, builds it from a signed receipt, checks
 * it when it arrives as unknown data, and lays it out as numbers. Prover and verifier both use
 * that layout, so its order and length have to match the circuit.
 */
import { asRecord } from '#lib/asValue.ts'
import { isHex } from '#lib/encoding/hex.ts'
import type { AgentReceipt, ReceiptStatus } from '#receipts/core/receipt.ts'
import { receiptHash } from '#receipts/core/receiptHash.ts'

/** What one proof shows of a receipt. Hashes and the address are in lower case. */
export interface ReceiptClaim {
  readonly signer: string
  readonly nonce: number
  readonly status: ReceiptStatus
  readonly prev: string | null
  readonly hash: string
}

/** The circuit's codes. */
export const DECISION_CODES: Readonly<Record<ReceiptStatus, number>> = {
  proposed: 0,
  approved: 1,
  declined: 2,
  expired: 3,
  policy: 4,
}

export function claimOf(
  receipt: AgentReceipt & Required<Pick<AgentReceipt, 'signer' | 'nonce'>>,
): ReceiptClaim {
  return {
    signer: receipt.signer.address.toLowerCase(),
    nonce: receipt.nonce,
    status: receipt.decision.status,
    prev: receipt.prev?.toLowerCase() ?? null,
    hash: receiptHash(receipt),
  }
}

/** The circuit's public inputs, in its order: every byte of an address or a hash is one of them. */
export function claimPublicInputs({ signer, nonce, status, prev, hash }: ReceiptClaim): bigint[] {
  // 20 + 1 + 1 + 1 + 32 + 32 = 87 numbers. Without `prev` its 32 places hold zeros to keep the
  // count, and the flag before them tells that from a real hash.
  return [
    ...bytesOf(signer),
    BigInt(nonce),
    BigInt(DECISION_CODES[status]),
    prev === null ? 0n : 1n,
    ...(prev === null ? Array.from({ length: 32 }, () => 0n) : bytesOf(prev)),
    ...bytesOf(hash),
  ]
}

export function isReceiptClaim(value: unknown): value is ReceiptClaim {
  const { signer, nonce, status, prev, hash } = asRecord(value)
  // `hasOwn` keeps out inherited names such as "constructor". "proposed" passes here; `whyBroken`
  // refuses it.
  return (
    isLowerHex(signer, 20) &&
    Number.isInteger(nonce) &&
    Number(nonce) >= 1 &&
    typeof status === 'string' &&
    Object.hasOwn(DECISION_CODES, status) &&
    (prev === null || isLowerHex(prev, 32)) &&
    isLowerHex(hash, 32)
  )
}

export function isLowerHex(value: unknown, length: number): value is string {
  return isHex(value, length) && value === value.toLowerCase()
}

/**
 * "0x0fa0" gives [15n, 160n].
 */
function bytesOf(hex: string): bigint[] {
  return (hex.slice(2).match(/../g) ?? []).map((byte) => BigInt(`0x${byte}`))
}
