/*
 * Turns the raw bytes of a packet into the record that the relay holds, and rebuilds a transaction
 * from a held code. `candidateOf` decodes first and then checks by kind: a tx packet through
 * `validateTxPacket`, anything else through `assertRelayable` before its body is read as a
 * receipt.
 */
import { parseTransaction } from 'viem'

import { bytesTo0x } from '#lib/encoding/hex.ts'
import type { Candidate } from '#mesh/core/heldPackets.ts'
import { KIND, decodeMeshPacket, meshPacketId, parseReceiptBody } from '#mesh/core/meshPacket.ts'
import { assertRelayable, validateTxPacket } from '#mesh/core/validateTxPacket.ts'
import { decodeMeshCode, encodeMeshCode } from '#mesh/meshCode.ts'

/** Throws a `MeshError` for anything that is not relayed. */
export function candidateOf(bytes: Uint8Array, via: string, mine: boolean, nowS: number): Candidate {
  const packet = decodeMeshPacket(bytes)
  const { body, ...header } = packet
  const common = { ...header, id: meshPacketId(packet), packet: encodeMeshCode(bytes), via }
  if (packet.kind === KIND.tx) {
    const { hash, from, nonce, spendWei } = validateTxPacket(packet, nowS)
    return { ...common, txHash: hash, from, nonce, spendWei: String(spendWei), mine }
  }
  assertRelayable(packet, nowS)
  const { txHash, status } = parseReceiptBody(body)
  // A receipt is not `mine` whatever the caller passed, so `ownPayments` doesn't list it as a
  // payment.
  return { ...common, txHash, status, mine: false }
}

/** For a packet that was checked when it came. */
export const transactionIn = (code: string) =>
  parseTransaction(bytesTo0x(decodeMeshPacket(decodeMeshCode(code)).body))
