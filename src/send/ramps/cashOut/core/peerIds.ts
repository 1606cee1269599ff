// How Peer names platforms, currencies, payees and orders.

import { type Hex, keccak256, stringToBytes } from 'viem'

const hashOf = (text: string): Hex => keccak256(stringToBytes(text))

export const platformHash = (name: string): Hex => hashOf(name.toLowerCase())

export const currencyHash = (code: string): Hex => hashOf(code.toUpperCase())

export function normalizePayee(platform: string, handle: string): string {
  const trimmed = handle.trim()
  switch (platform.toLowerCase()) {
    case 'venmo':
      return trimmed.replace(/^@+/, '')
    case 'cashapp':
      return trimmed.replace(/^\$+/, '')
    case 'chime':
    case 'zelle':
    case 'upi':
      return trimmed.toLowerCase()
    case 'paypal':
      return payPalName(trimmed)
    default:
      return trimmed
  }
}

/** Also out of a personal payment link. */
function payPalName(handle: string): string {
  const path = handle
    .replace(/^https?:\/\//i, '')
    .replace(/^www\./i, '')
    .replace(/[?#].*$/s, '')
    .replace(/^paypal\.me(\/|$)/i, '')
  const [name = ''] = path.replace(/^\/+/, '').split('/')
  return name.replace(/^@+/, '').trim().toLowerCase()
}

/** Every hash that counts as the handle that was typed. */
export function payeeHashes(platform: string, handle: string): Hex[] {
  const normal = normalizePayee(platform, handle)
  const bare = normal.replace(/^[@$]+/, '')
  const spellings = new Set([normal, handle.trim(), normal.toLowerCase(), bare, bare.toLowerCase()])
  return [...spellings].filter(Boolean).map(hashOf)
}

/** An order's id is `<escrow>_<number>`. */
export const orderTag = (id: string): string => id.slice(id.lastIndexOf('_') + 1)

export function orderIdNumber(id: string): bigint | undefined {
  const tag = orderTag(id)
  return /^\d+$/.test(tag) ? BigInt(tag) : undefined
}
