/*
 * Plans a payment without a network, from the sender's stored snapshot corrected by what was sent
 * since. Mined transactions move the snapshot's nonce and balance forward, and open ones count as
 * pending. Those that the relay holds as its own are left to its queue, so that nothing is counted
 * twice.
 */
import { activeChain } from '#chains/activeChain.ts'
import {
  type OfflinePlan,
  type OfflinePlanInput,
  planOfflineTransfer,
  tokenPaidBy,
} from '#mesh/core/planOfflineTransfer.ts'
import { meshEngine } from '#mesh/mesh.ts'
import { MESH_CHAIN } from '#mesh/meshCanSend.ts'

import { type LaterTx, sentSince } from './sentSince.ts'
import { meshSnapshot } from './snapshots.ts'

export interface OfflineRequest extends Pick<
  OfflinePlanInput,
  'to' | 'token' | 'amountRaw' | 'tokenBalanceRaw'
> {
  readonly from: string
}

export interface OfflineSendPlan extends OfflinePlan {
  readonly snapshotAt: number
}

/** Nothing while the sender has no snapshot. Rejects when the queue can't be read: its nonces would be used twice. */
export async function prepareOfflineSend(request: OfflineRequest): Promise<OfflineSendPlan | undefined> {
  const snapshot = await meshSnapshot(request.from)
  if (!snapshot) return undefined
  // ready() must finish before own() and queuedFor() are called: both read the engine's memory,
  // which it refills from the store.
  const [later] = await Promise.all([sentSince(activeChain(MESH_CHAIN), snapshot), meshEngine.ready()])
  const own = meshEngine.own()
  // The relay knows better what became of its own payments: the nonce of a refused one is free again.
  const stateOf = ({ hash }: LaterTx) => own.find((payment) => payment.hash === hash)?.state
  const isMined = (tx: LaterTx) => tx.isMined || stateOf(tx) === 'confirmed' || stateOf(tx) === 'reverted'
  const mined = later.filter(isMined)
  const open = later.filter((tx) => !isMined(tx) && stateOf(tx) === undefined)

  // With a snapshot nonce of 5, mined nonces 5 and 6 give 7. If the relay queues 7 and 8 is open
  // elsewhere, the next free nonce is 9 and pendingCount is 2.
  const nonce = nonceAfter(mined, snapshot.nonce)
  const queued = meshEngine.queuedFor(request.from, nonce, request.token)
  const plan = planOfflineTransfer({
    ...request,
    snapshot: { ...snapshot, nonce, balanceWei: snapshot.balanceWei - spendOf(mined) },
    pendingCount: nonceAfter(open, queued.nextNonce) - nonce,
    pendingSpendWei: queued.spendWei + spendOf(open),
    pendingTokenRaw: open.reduce((sum, tx) => sum + tokenPaidBy(tx, request.token), queued.tokenRaw),
    nowMs: Date.now(),
  })
  return { ...plan, snapshotAt: snapshot.at }
}

/**
 * An empty list gives `least`.
 */
const nonceAfter = (txs: readonly LaterTx[], least: number) =>
  Math.max(least, ...txs.map(({ nonce }) => nonce + 1))

const spendOf = (txs: readonly LaterTx[]) => txs.reduce((sum, { spendWei }) => sum + spendWei, 0n)
