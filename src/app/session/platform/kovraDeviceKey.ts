import { appKeys } from '#config/storageKeys/app.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'

/** The device key of the password manager, sealed under the secret of one wallet. */
export interface KovraDeviceKeyRecord {
  v: 2
  /** Names the wallet: 32 lower-case hex digits. */
  anchor: string
  /** 32 bytes. */
  salt: Uint8Array<ArrayBuffer>
  blob: Uint8Array<ArrayBuffer>
}

export function parseKovraDeviceKey(value: unknown): KovraDeviceKeyRecord | null {
  if (!isRecord(value)) return null
  const { v, anchor, salt, blob } = value
  if (v !== 2 || typeof anchor !== 'string' || !/^[0-9a-f]{32}$/.test(anchor)) return null
  if (!ArrayBuffer.isView(salt) || salt.byteLength !== 32 || !ArrayBuffer.isView(blob)) return null
  return { v, anchor, salt: copyOf(salt), blob: copyOf(blob) }
}

/**
 * Before an account is removed: if its wallet goes with it and holds the device key, another wallet takes the key over,
 * one with a phrase if there is any. Otherwise the person's passwords would stay shut on this device.
 */
export async function resealKovraDeviceKey(
  removed: WalletAccount,
  accounts: readonly WalletAccount[],
  keyring: Pick<KeyringCalls, 'kovraWalletRef' | 'kovraResealDevice'>,
): Promise<void> {
  if (accounts.some(({ id, walletId }) => id !== removed.id && walletId === removed.walletId)) return
  const record = parseKovraDeviceKey(await kvStore.get(appKeys.kovraDeviceKey))
  if (!record || (await keyring.kovraWalletRef(removed.id)) !== record.anchor) return
  const others = accounts.filter(({ walletId }) => walletId !== removed.walletId)
  const heir = others.find(({ kind }) => kind === 'hd') ?? others[0]
  if (!heir) return
  const anchor = await keyring.kovraWalletRef(heir.id)
  const salt = crypto.getRandomValues(new Uint8Array(32))
  const blob = await keyring.kovraResealDevice(record.anchor, anchor, record.blob, record.salt, salt)
  await kvStore.set(appKeys.kovraDeviceKey, { v: 2, anchor, salt, blob })
}

const copyOf = ({ buffer, byteOffset, byteLength }: ArrayBufferView) =>
  new Uint8Array(buffer, byteOffset, byteLength).slice() as Uint8Array<ArrayBuffer>
