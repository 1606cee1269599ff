import { sendKeys } from '#config/storageKeys/send.ts'
import { asRecord } from '#lib/asValue.ts'
import { kvStore } from '#lib/kvStore.ts'

/** The last handle used on each platform. */
export type PeerHandles = Readonly<Record<string, string>>

const keyOf = (address: string) => sendKeys.peerHandles + address.toLowerCase()

export async function loadPeerHandles(address: string): Promise<PeerHandles> {
  const stored = Object.entries(asRecord(await kvStore.get(keyOf(address))))
  return Object.fromEntries(stored.filter((entry): entry is [string, string] => typeof entry[1] === 'string'))
}

export async function savePeerHandle(address: string, platform: string, handle: string): Promise<void> {
  await kvStore.update(keyOf(address), (stored) => ({ ...asRecord(stored), [platform]: handle }))
}

export const forgetPeerHandles = (address: string) => kvStore.del(keyOf(address))
