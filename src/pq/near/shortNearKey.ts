import { shortAddress } from '#lib/format/address.ts'

/** "ed25519:5FHn…x2Kq" */
export function shortNearKey(key: string): string {
  const [kind = '', digits = ''] = key.split(':')
  return `${kind}:${shortAddress(digits)}`
}
