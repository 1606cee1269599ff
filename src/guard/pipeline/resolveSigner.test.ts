import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { chainByCaip2 } from './chainByNumericId.ts'
import {
  type AccountResolution,
  resolveEvmSigner,
  resolveNearSigner,
  resolveSolanaSigner,
} from './resolveSigner.ts'

const [A, B, GONE, STRANGER] = ['a', 'b', 'c', 'd'].map((digit) => `0x${digit.repeat(40)}`) as [
  string,
  string,
  string,
  string,
]
const ACCOUNTS = [
  { id: 'a', evmAddress: A, solanaAddress: 'SoLa', nearAddress: 'a.near' },
  { id: 'b', evmAddress: B, solanaAddress: 'SoLb', nearAddress: '' },
] as WalletAccount[]
const said = (found: AccountResolution) => ('account' in found ? `account ${found.account.id}` : found.error)

test.each<[string, unknown[], string]>([
  ['personal_sign', ['Hi', B], 'account b'],
  ['personal_sign', [B, 'Hi'], 'account b'],
  ['personal_sign', [A, B], 'account b'],
  ['personal_sign', ['Hi'], 'account a'],
  ['personal_sign', ['Hi', ` ${B}`], 'malformed'],
  ['eth_signTypedData_v4', [`0x${'B'.repeat(40)}`, '{}'], 'account b'],
  ['eth_signTypedData_v4', [B.toUpperCase(), '{}'], 'malformed'],
  ['eth_sendTransaction', [{ from: 'me' }], 'malformed'],
  ['eth_sendTransaction', [B], 'malformed'],
  ['eth_sendTransaction', [{ from: STRANGER }], "isn't connected to this site"],
  ['eth_sendTransaction', [{ from: GONE }], "isn't in this wallet any more"],
])('%s with %j: %s', (method, params, expected) => {
  expect(said(resolveEvmSigner(method, params, [A, B, GONE], ACCOUNTS))).toContain(expected)
})

test('a site without a connection has no signer, and Solana and NEAR addresses compare exactly', () => {
  expect(said(resolveEvmSigner('personal_sign', ['Hi'], [], ACCOUNTS))).toContain('Connect it first')
  expect(said(resolveNearSigner('', ACCOUNTS))).toBe(
    "This site isn't connected to a NEAR account. Connect it first.",
  )
  expect(said(resolveSolanaSigner('SoLb', ACCOUNTS))).toBe('account b')
  expect(said(resolveSolanaSigner('solb', ACCOUNTS))).toContain("isn't in this wallet")
})

test('only an EVM id names a network', () => {
  expect(['eip155:8453', 'eip155:', 'solana:1', 'eip155:5'].map((id) => chainByCaip2(id)?.id)).toEqual([
    'base',
    undefined,
    undefined,
    undefined,
  ])
})
