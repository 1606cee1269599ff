// The page's one relay engine. It holds nothing secret, so it goes on while the wallet is locked.

import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { activeChain } from '#chains/activeChain.ts'
import { isBroadcastRejection, lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { broadcastRawTx } from '#chains/evm/broadcastRawTx.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { meshKeys } from '#config/storageKeys/mesh.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { kvStore } from '#lib/kvStore.ts'
import { poll } from '#lib/poll.ts'

import { MESH_CHAIN, isOnline } from './meshCanSend.ts'
import type { ChainStatus } from './relay/askNetwork.ts'
import { type IngestResult, MeshRelayEngine } from './relay/MeshRelayEngine.ts'
import {
  closePeer,
  meshLinkStatus,
  meshLinkSupported,
  nudgeMeshLink,
  startMeshLink,
  stopMeshLink,
  writeToPeer,
} from './relay/nativeRelay.ts'
import { type OwnMeshPayment, isTravelling } from './relay/ownPayments.ts'

export interface MeshState {
  readonly own: readonly OwnMeshPayment[]
  readonly carrying: number
  readonly relayed: number
  readonly handed: number
  readonly peers: number
  readonly linkRunning: boolean
  /** Why the native relay last stopped, such as "bluetooth-off". */
  readonly linkNote: string | undefined
}

const PASS_MS = 15_000

export const useMeshState = create<MeshState>()(() => ({
  own: [],
  carrying: 0,
  relayed: 0,
  handed: 0,
  peers: 0,
  linkRunning: false,
  linkNote: undefined,
}))

/**
 * The engine reaches network, storage and link only through these callbacks. Its constructor must
 * not call `changed` directly, as tellListeners() reads meshEngine, which isn't assigned until the
 * constructor returns.
 */
export const meshEngine = new MeshRelayEngine({
  now: () => Date.now(),
  load: () => kvStore.get(meshKeys.held),
  save: (held) => kvStore.set(meshKeys.held, held),
  online: isOnline,
  relay: isRelaying,
  broadcast: (raw) => broadcastRawTx(activeChain(MESH_CHAIN), raw),
  status: readStatus,
  isRejection: isBroadcastRejection,
  write: writeToPeer,
  close: closePeer,
  changed: tellListeners,
})

let started: Promise<void> | undefined
/** The link is up before the setting is stored, and must not end by itself in between. */
let isTurningOn = false

/** Only the first call does anything, and the first after a wipe. Never rejects. */
export function startMesh(): Promise<void> {
  // Calls made while it is still starting share the same promise.
  return (started ??= start())
}

export async function submitOffline(signedTx: Hex): Promise<{ hash: string; text: string }> {
  const queued = await meshEngine.submitOwn(signedTx, MONAD_CHAIN_ID)
  // Not awaited, so the caller gets its result without waiting for the link. When submitOwn()
  // rejects, there is no nudge.
  void nudgeMeshLink()
  return queued
}

export async function importMeshCode(text: string): Promise<IngestResult> {
  const result = await meshEngine.importText(text)
  void nudgeMeshLink()
  return result
}

export const forgetMeshPayment = (hash: string): Promise<void> => meshEngine.forgetOwn(hash)

/** When the link doesn't start, the setting stays off. */
export async function setMeshRelay(on: boolean): Promise<void> {
  // Until the setting is stored, tellListeners() would find no reason for the link and stop it.
  isTurningOn = on
  try {
    if (on) await startLink()
    // Comes after the link when turning on, so a failed start skips it. When turning off it comes
    // first, so that isRelaying() is already false while the link stops and the packets of others
    // are dropped.
    await useSettingsStore.getState().update({ meshRelay: on })
    if (on) return
    await stopLink()
    await meshEngine.dropOthers()
  } finally {
    // Cleared before tellListeners(), which then judges by the stored setting. If storing failed,
    // it stops the link again unless an own payment still travels.
    isTurningOn = false
    tellListeners()
  }
}

/** Runs the link for as long as an own payment travels, without carrying anybody else's. */
export async function startMeshForOwn(): Promise<void> {
  // The relay may already have the link running, and then a nudge is enough.
  if (!useMeshState.getState().linkRunning) await startLink()
  await nudgeMeshLink()
}

async function start(): Promise<void> {
  // The person's own nodes and their choice to relay count from the first pass.
  const settings = useSettingsStore.getState()
  // A failed load is ignored, and the settings in memory apply.
  if (!settings.loaded) await settings.load().catch(() => undefined)
  const passes = poll(() => meshEngine.tick(), { everyMs: PASS_MS })
  // Coming back online triggers a pass right away instead of after up to 15 seconds.
  addEventListener('online', passes.now)
  // Takes back what start() set up. Clearing `started` lets the next startMesh() begin anew, and
  // removing this hook first keeps hooks from piling up. The engine forgets before tellListeners()
  // runs, so the page's state is emptied as well.
  const unhook = onWipe(() => {
    unhook()
    passes()
    removeEventListener('online', passes.now)
    started = undefined
    meshEngine.forgetAll()
    tellListeners()
    return stopLink()
  })
  const { supported, enabled, granted } = await meshLinkStatus()
  // Starts by itself only if relaying is on and the link is supported, enabled and granted. A
  // failure here leaves the passes running.
  if (isRelaying() && supported && enabled && granted) await startLink().catch(() => undefined)
}

async function startLink(): Promise<void> {
  if (!meshLinkSupported()) throw new Error('unsupported')
  await startMeshLink({
    peer: (peer, maxWrite) => meshEngine.onPeer(peer, maxWrite),
    data: (peer, chunk) => meshEngine.onData(peer, chunk),
    gone: (peer) => meshEngine.onGone(peer),
    // The link can stop or resume on its own, so its state comes from here as well. The reason is
    // kept only while it's down.
    state: (linkRunning, reason) => {
      useMeshState.setState({ linkRunning, linkNote: linkRunning ? undefined : reason })
      tellListeners()
    },
  })
  useMeshState.setState({ linkRunning: true, linkNote: undefined })
}

function stopLink(): Promise<void> {
  // Set before the stop is under way, so that a tellListeners() in the meantime doesn't stop it a
  // second time.
  useMeshState.setState({ linkRunning: false })
  return stopMeshLink()
}

/**
 * Copies the engine's figures into the store, then ends a link that nobody needs. Needed means
 * being turned on, relaying, or having an own payment that still travels. So a link begun by
 * startMeshForOwn() ends once the last such payment has arrived or been forgotten.
 */
function tellListeners(): void {
  const own = meshEngine.own()
  const { relayed, handed, peers } = meshEngine.stats
  useMeshState.setState({ own, carrying: meshEngine.counts().carrying, relayed, handed, peers })
  const isNeeded = isTurningOn || isRelaying() || own.some(({ state }) => isTravelling(state))
  if (useMeshState.getState().linkRunning && !isNeeded) void stopLink()
}

function isRelaying(): boolean {
  return useSettingsStore.getState().meshRelay
}

async function readStatus(hash: Hex): Promise<ChainStatus> {
  const chain = activeChain(MESH_CHAIN)
  const { status } = await lookupTxStatus(chain, hash)
  // Only a mined transaction has a block to look up.
  if (status !== 'success' && status !== 'reverted') return { status }
  // If the receipt can't be read, the status still counts and the block stays undefined.
  const mined = await readReceipt(chain, hash).catch(() => undefined)
  return { status, block: mined?.receipt.blockNumber }
}
