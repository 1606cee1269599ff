// The Android app's "MeshRelay" plugin: Bluetooth links to nearby phones, and a link on an NFC tag.

import { askPlugin, callPlugin, isAndroidApp, onPluginEvent } from '#app/session/platform/nativeShell.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'

const PLUGIN = 'MeshRelay'
/**
 * These names are both the keys of `MeshLinkStatus` and the fields that `readFlags` looks up in
 * the plugin's answer, so a flag added here reaches the type and the read together.
 */
const LINK_FLAGS = [
  'supported',
  'enabled',
  'granted',
  'canAdvertise',
  'running',
  'advertising',
  'scanning',
] as const

export type MeshLinkStatus = Readonly<Record<(typeof LINK_FLAGS)[number], boolean>>

export interface LinkListeners {
  readonly peer: (peer: string, maxWrite: number) => unknown
  readonly data: (peer: string, chunk: Uint8Array) => unknown
  readonly gone: (peer: string) => void
  readonly state: (running: boolean, reason: string | undefined) => void
}

export const meshLinkSupported = (): boolean => isAndroidApp()
export const meshLinkStatus = (): Promise<MeshLinkStatus> => readFlags('status', LINK_FLAGS)
export const meshTagStatus = () => readFlags('tagStatus', ['supported', 'enabled'] as const)
export const setMeshTag = (url: string) => callPlugin(PLUGIN, 'setTag', { url })
export const clearMeshTag = () => askPlugin(PLUGIN, 'clearTag')
export const nudgeMeshLink = () => askPlugin(PLUGIN, 'nudge')
export const closePeer = (peer: string) => askPlugin(PLUGIN, 'close', { peer })
export const writeToPeer = (peer: string, chunks: Uint8Array[]) =>
  callPlugin(PLUGIN, 'write', { peer, chunks: chunks.map(bytesToBase64) })

/**
 * Unsubscribes the listeners of the latest start. There is one set for the whole module, so a new
 * start replaces the listeners of the one before.
 */
let removals: (() => void)[] = []

/** The plugin's own error has the `code` "denied" or "bluetooth-off". */
export async function startMeshLink(hear: LinkListeners): Promise<void> {
  if (!isAndroidApp()) throw new Error('Bluetooth relaying needs the ZELVAR Android app.')
  removeListeners()
  // The listeners are in place before "start" is called, so events that come while the plugin is
  // starting are heard too.
  removals = [
    onPeerEvent('peer', (peer, { maxWrite }) => hear.peer(peer, Number(maxWrite))),
    onPeerEvent('data', (peer, { data }) => {
      // A chunk that can't be decoded is dropped, and later events are still heard.
      const chunk = attempt(() => base64ToBytes(String(data)))
      if (chunk) hear.data(peer, chunk)
    }),
    onPeerEvent('gone', (peer) => hear.gone(peer)),
    onPluginEvent(PLUGIN, 'state', (event) => {
      const { running, reason } = asRecord(event)
      hear.state(running === true, typeof reason === 'string' ? reason : undefined)
    }),
  ]
  try {
    await callPlugin(PLUGIN, 'start')
  } catch (error) {
    // A failed start leaves no listeners behind. The plugin's error goes on unchanged, because
    // `useLinkChange` picks its words by the `code`.
    removeListeners()
    throw error
  }
}

export async function stopMeshLink(): Promise<void> {
  // The listeners go first, so a "state" event that the stop itself causes no longer reaches them.
  removeListeners()
  await askPlugin(PLUGIN, 'stop')
}

function removeListeners(): void {
  // `splice(0)` empties the list while handing it over, so a second call finds nothing left to
  // remove.
  for (const remove of removals.splice(0)) remove()
}

function onPeerEvent(
  name: string,
  hear: (peer: string, event: Record<string, unknown>) => unknown,
): () => void {
  return onPluginEvent(PLUGIN, name, (data) => {
    const event = asRecord(data)
    // An event without a string `peer` can't be matched to a link and is dropped.
    if (typeof event['peer'] === 'string') hear(event['peer'], event)
  })
}

/** All false outside the Android app and when the plugin fails. */
async function readFlags<Name extends string>(method: string, names: readonly Name[]) {
  const answer = asRecord(await askPlugin(PLUGIN, method))
  // Only a strict `true` counts, so a flag that is absent or sent as 1 reads as false.
  return Object.fromEntries(names.map((name) => [name, answer[name] === true])) as Record<Name, boolean>
}
