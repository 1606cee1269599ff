// Nonce, fees and balance, read while there is a network, from which a payment is made when there is none.

import { getAddress } from 'viem'
import { getBalance, getTransactionCount } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { feeCap, networkFees, tipIn } from '#chains/evm/networkFees.ts'
import { meshKeys } from '#config/storageKeys/mesh.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { kvStore } from '#lib/kvStore.ts'
import { poll } from '#lib/poll.ts'
import type { MeshSnapshot } from '#mesh/core/planOfflineTransfer.ts'
import { MESH_CHAIN, isOnline } from '#mesh/meshCanSend.ts'

const REFRESH_MS = 3 * 60_000

let stopWatching: (() => void) | undefined

/** Keeps the snapshot of this one address fresh, or of none. */
export function watchMeshAccount(address: string | undefined): void {
  stopWatching?.()
  stopWatching = undefined
  if (!address) return
  // Lets a read go ahead on a hidden page, at the start and when the network comes back. The read
  // clears it as it begins, so later rounds wait while the page stays hidden.
  let isWanted = true
  const refreshes = poll(
    (signal) => {
      isWanted = false
      return refreshMeshSnapshot(address, signal)
    },
    { everyMs: REFRESH_MS, paused: () => !isWanted && document.hidden },
  )
  const refreshNow = () => {
    isWanted = true
    refreshes.now()
  }
  addEventListener('online', refreshNow)
  // Both have to go: a listener left behind would go on asking for reads of the previous address.
  stopWatching = () => {
    removeEventListener('online', refreshNow)
    refreshes()
  }
}

/** False leaves the stored snapshot as it was. After `signal` nothing is written: the wallet may have been wiped. */
export async function refreshMeshSnapshot(owner: string, signal?: AbortSignal): Promise<boolean> {
  if (!isOnline()) return false
  try {
    // The time is taken before the requests, so a slow answer can't make the snapshot look newer
    // than it is.
    const [client, address, at] = [evmClient(activeChain(MESH_CHAIN)), getAddress(owner), Date.now()]
    // One failed read discards the others, so a snapshot never mixes fresh values with old ones.
    const [nonce, fees, balance, runsCode] = await Promise.all([
      getTransactionCount(client, { address, blockTag: 'pending' }),
      networkFees(client),
      getBalance(client, { address }),
      hasCode(client, address),
    ])
    // The signal is checked after the last network wait and right before the write, since a wipe
    // can come while the requests run. A fee cap of zero is no basis for a payment either.
    if (!feeCap(fees) || !Number.isSafeInteger(nonce) || signal?.aborted) return false
    const snapshot = {
      address,
      chainId: MONAD_CHAIN_ID,
      nonce,
      maxFeePerGas: String(feeCap(fees)),
      maxPriorityFeePerGas: String(tipIn(fees)),
      balanceWei: String(balance),
      runsCode,
      at,
    }
    // Merging inside update keeps the snapshots of other accounts. The lowercase key lets any
    // spelling of the address find its entry.
    await kvStore.update(meshKeys.snapshots, (all) => ({ ...asRecord(all), [owner.toLowerCase()]: snapshot }))
    return true
  } catch {
    return false
  }
}

export async function meshSnapshot(owner: string): Promise<MeshSnapshot | undefined> {
  const stored = asRecord(asRecord(await kvStore.get(meshKeys.snapshots))[owner.toLowerCase()])
  const { chainId, nonce, at } = stored
  if (typeof chainId !== 'number' || typeof nonce !== 'number' || typeof at !== 'number') return undefined
  // Has to be called inside attempt: a missing field becomes the text "undefined", on which BigInt
  // throws, and the damaged entry then counts as no snapshot.
  const wei = (field: string) => BigInt(String(stored[field]))
  return attempt(() => ({
    address: getAddress(owner),
    chainId,
    nonce,
    maxFeePerGas: wei('maxFeePerGas'),
    maxPriorityFeePerGas: wei('maxPriorityFeePerGas'),
    balanceWei: wei('balanceWei'),
    runsCode: stored['runsCode'] === true,
    at,
  }))
}

export function forgetMeshSnapshot(owner: string): Promise<unknown> {
  return kvStore.update(meshKeys.snapshots, (all) => {
    const { [owner.toLowerCase()]: _, ...others } = asRecord(all)
    return others
  })
}
