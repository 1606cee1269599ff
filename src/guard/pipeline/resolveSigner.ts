// A transport binds no account that it didn't get from here.

import { readAddress } from '#guard/core/typedData.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { asRecord } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'

import { t } from './texts.ts'

export type AccountResolution = { readonly account: WalletAccount } | { readonly error: string }

export const isEvmAddress = (value: unknown): value is string => readAddress(value) !== undefined

const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()
const isTyped = (method: string) => method.startsWith('eth_signTypedData')

export function requestedSigner(method: string, [first, second]: readonly unknown[]): string | undefined {
  if (method === 'eth_sendTransaction') return readAddress(asRecord(first)['from'])
  if (isTyped(method)) return readAddress(first)
  // Sites send the two parameters of personal_sign in either order.
  if (method === 'personal_sign') return readAddress(second) ?? readAddress(first)
  return readAddress(first) ?? readAddress(second)
}

function hasMalformedSigner(method: string, [first, second]: readonly unknown[]): boolean {
  if (method === 'eth_sendTransaction')
    return !isRecord(first) || (first['from'] !== undefined && !isEvmAddress(first['from']))
  return (method === 'personal_sign' || isTyped(method)) && [first, second].some(looksLikeMalformedAddress)
}

function looksLikeMalformedAddress(value: unknown): boolean {
  return typeof value === 'string' && /^0x[0-9a-f]{40}$/i.test(value.trim()) && !isEvmAddress(value)
}

export function resolveEvmSigner(
  method: string,
  params: readonly unknown[],
  granted: readonly string[],
  accounts: readonly WalletAccount[],
): AccountResolution {
  if (hasMalformedSigner(method, params)) return { error: t('signer.malformed') }
  const address = requestedSigner(method, params) ?? granted[0]
  if (!address) return { error: t('signer.noEvm') }
  if (!granted.some((one) => isSame(one, address))) return { error: t('signer.notGranted') }
  const account = accounts.find(({ evmAddress }) => isSame(evmAddress, address))
  return account ? { account } : { error: t('signer.gone') }
}

export function resolveNearSigner(granted: string | null | undefined, accounts: readonly WalletAccount[]) {
  return resolveExactly('NEAR', 'nearAddress', granted, accounts)
}

export function resolveSolanaSigner(granted: string | null | undefined, accounts: readonly WalletAccount[]) {
  return resolveExactly('Solana', 'solanaAddress', granted, accounts)
}

function resolveExactly(
  family: string,
  field: 'nearAddress' | 'solanaAddress',
  granted: string | null | undefined,
  accounts: readonly WalletAccount[],
): AccountResolution {
  if (!granted) return { error: t('signer.none', { family }) }
  const account = accounts.find((one) => one[field] === granted)
  return account ? { account } : { error: t('signer.goneOf', { family }) }
}
