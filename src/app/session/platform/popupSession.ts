// The popup gets the device key of the password manager while the wallet is open, and loses it when the wallet closes.

import { onNoWallet } from '#app/session/onNoWallet.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { kvStore } from '#lib/kvStore.ts'
import { isRecord } from '#lib/isRecord.ts'
import { pause } from '#lib/pause.ts'

import { extensionRuntime } from './extensionRuntime.ts'
import { parseKovraDeviceKey } from './kovraDeviceKey.ts'

/** The popup's background may still be waking up. */
const WAITS_MS = [0, 250, 750, 2000]

/** Never fails: without a popup there is nobody to tell. */
export function sendPopupMessage(t: 'popup.session.forget' | 'popup.lock' | 'popup.uiChanged'): void {
  void send({ t })
}

let running: Promise<void> | undefined

/** Hands the device key over, when there is one and the wallet is open. One run at a time. */
export function startPopupSession(): Promise<void> {
  running ??= handOver().finally(() => {
    running = undefined
  })
  return running
}

/** Called once at start-up in the extension. */
export function watchExtensionPopupSession(): void {
  useWalletStore.subscribe((now, before) => {
    if (now.status === 'unlocked' && before.status !== 'unlocked') void startPopupSession()
    if (now.status !== 'unlocked' && before.status === 'unlocked') sendPopupMessage('popup.lock')
  })
  onNoWallet(() => sendPopupMessage('popup.session.forget'))
  if (isWalletOpen()) void startPopupSession()
}

async function handOver(): Promise<void> {
  const seed = await openDeviceKey().catch(() => undefined)
  if (seed !== undefined) await offerSession(seed, { send, isOpen: isWalletOpen })
}

/** Tries until the popup has taken it, four times at most, and no longer than the wallet is open. */
export async function offerSession(
  seed: string,
  popup: { send: (message: object) => Promise<unknown>; isOpen: () => boolean },
): Promise<void> {
  for (const wait of WAITS_MS) {
    await pause(wait)
    if (!popup.isOpen()) return
    const answer = await popup.send({ t: 'popup.session.start', seed })
    if (isRecord(answer) && answer['ok'] === true) return
  }
}

async function openDeviceKey(): Promise<string | undefined> {
  if (!extensionRuntime() || !isWalletOpen()) return undefined
  const record = parseKovraDeviceKey(await kvStore.get(appKeys.kovraDeviceKey))
  if (!record) return undefined
  const key = await keyring.kovraOpenDevice(record.anchor, record.blob, record.salt)
  try {
    return bytesToHex(key)
  } finally {
    wipe(key)
  }
}

const isWalletOpen = () => useWalletStore.getState().status === 'unlocked'

async function send(message: object): Promise<unknown> {
  try {
    return await extensionRuntime()?.sendMessage(message)
  } catch {
    return undefined
  }
}
