import { isRecord } from '#lib/isRecord.ts'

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

const copyOf = ({ buffer, byteOffset, byteLength }: ArrayBufferView) =>
  new Uint8Array(buffer, byteOffset, byteLength).slice() as Uint8Array<ArrayBuffer>
