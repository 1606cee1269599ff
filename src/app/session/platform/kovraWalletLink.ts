import { isRecord } from '#lib/isRecord.ts'

/** The wallet whose phrase brings the person's passwords back. */
export interface KovraWalletLink {
  v: 1
  /** Names the wallet: 32 lower-case hex digits. */
  ref: string
  label: string
}

export function parseKovraWalletLink(value: unknown): KovraWalletLink | null {
  if (!isRecord(value)) return null
  const { v, ref, label } = value
  if (v !== 1 || typeof ref !== 'string' || !/^[0-9a-f]{32}$/.test(ref)) return null
  return typeof label === 'string' && label.length <= 120 ? { v, ref, label } : null
}
