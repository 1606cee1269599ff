import { isKnownAlready, isNumberUsed, wordsOf } from '#chains/evm/broadcastOutcome.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import type { HeldPacket } from '#mesh/core/heldPackets.ts'
import { type MeshStatus, STATUS, decodeMeshPacket } from '#mesh/core/meshPacket.ts'
import { decodeMeshCode } from '#mesh/meshCode.ts'

export interface ChainStatus {
  /** "missing": the node doesn't know it. "unknown": the node didn't answer. */
  readonly status: 'success' | 'reverted' | 'pending' | 'missing' | 'unknown'
  readonly block?: bigint | undefined
}

export interface MeshNetwork {
  readonly broadcast: (raw: Hex) => Promise<unknown>
  readonly status: (hash: Hex) => Promise<ChainStatus>
  readonly isRejection: (text: string) => boolean
}

export interface Answer {
  /** Whether it uses up one of the packet's tries. */
  readonly counts: boolean
  readonly outcome?: MeshStatus
  readonly block?: bigint | undefined
  readonly nonceSeemedUsed?: boolean
}

const OUTCOMES: Partial<Record<ChainStatus['status'], MeshStatus>> = {
  success: STATUS.confirmed,
  reverted: STATUS.reverted,
  pending: STATUS.sent,
}

/** Looks a held transaction up, and broadcasts it unless a node has it. Never throws. */
export async function askNetwork(network: MeshNetwork, entry: HeldPacket): Promise<Answer> {
  const look = () => statusOf(network, entry)
  const known = answerOf(await look())
  if (known) return known
  try {
    await network.broadcast(bytesTo0x(decodeMeshPacket(decodeMeshCode(entry.packet)).body))
    return { counts: true, outcome: STATUS.sent }
  } catch (error) {
    const words = wordsOf(error)
    if (isKnownAlready(words)) return { counts: true, outcome: STATUS.sent }
    // An earlier nonce has to land first.
    if (/nonce too high|nonce gap/i.test(words)) return { counts: true }
    if (!network.isRejection(words)) return { counts: false }
    const again = await look()
    if (again.status !== 'missing') return answerOf(again) ?? { counts: false }
    // Another device may have just landed this very transaction, which a lagging node doesn't show yet.
    if (isNumberUsed(words) && !entry.nonceSeemedUsed) return { counts: false, nonceSeemedUsed: true }
    return { counts: true, outcome: STATUS.refused }
  }
}

/** The same without the broadcast. */
export async function lookOnly(network: MeshNetwork, entry: HeldPacket): Promise<Answer> {
  return answerOf(await statusOf(network, entry)) ?? { counts: false }
}

const statusOf = (network: MeshNetwork, { txHash }: HeldPacket) =>
  network.status(txHash).catch((): ChainStatus => ({ status: 'unknown' }))

function answerOf({ status, block }: ChainStatus): Answer | undefined {
  const outcome = OUTCOMES[status]
  return outcome && { counts: true, outcome, block }
}
