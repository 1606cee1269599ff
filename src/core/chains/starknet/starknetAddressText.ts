// Addresses as text. Deriving one (`starknetAddress.ts`) needs the curve; nothing here does.

import { asUnits } from '#lib/amounts/asUnits.ts'

export const STARKNET_ADDRESS_BOUND = 2n ** 251n - 256n

export function isValidStarknetAddress(text: string): boolean {
  if (!/^0x[0-9a-fA-F]{1,64}$/.test(text.trim())) return false
  const value = BigInt(text)
  return value > 0n && value < STARKNET_ADDRESS_BOUND
}

/** For pasted text, and for whoever is paid: an EVM address is a valid felt too, but nobody could open it on Starknet. */
export function looksLikeStarknetAddress(text: string): boolean {
  return text.trim().length >= 52 && isValidStarknetAddress(text)
}

/** "0x" and 64 lower-case digits. */
export function normalizeStarknetAddr(text: string): string {
  if (!isValidStarknetAddress(text)) throw new Error('Not a Starknet address')
  return `0x${BigInt(text).toString(16).padStart(64, '0')}`
}

/** Felts compare as numbers, in hex or decimal. What is no number equals nothing. */
export function sameStarknetAddr(a: unknown, b: unknown): boolean {
  const value = asUnits(a)
  return value !== undefined && value === asUnits(b)
}

export const feltToHex = (value: bigint): string => `0x${value.toString(16)}`
