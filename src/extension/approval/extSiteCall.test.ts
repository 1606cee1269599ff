import { expect, test } from 'vitest'

import type { ExtApprovalRequest } from '#extension/messages.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { extSiteCall } from './extSiteCall.ts'

const address = (digit: string) => `0x${digit.repeat(40)}`
const account = (id: string, solanaAddress: string) =>
  ({ id, evmAddress: address(id), solanaAddress, nearAddress: `${id}.near` }) as WalletAccount
const [granted, active] = [account('a', 'SolA'), account('b', '')]

const REQUEST = {
  origin: 'https://shop.example',
  params: [{}],
  chainId: '0x8f',
  granted: [address('A')],
  grantedSolana: 'SolA',
  grantedNear: 'a.near',
}

test.each<[string, Partial<ExtApprovalRequest>, string | RegExp]>([
  ['eth_requestAccounts', {}, 'a'],
  ['eth_requestAccounts', { granted: [address('c')] }, 'b'],
  ['near_signIn', {}, 'b'],
  ['eth_sendTransaction', {}, 'a'],
  ['sol_signTransaction', {}, 'a'],
  ['near_signMessage', {}, 'a'],
  ['personal_sign', { chainId: '0x7a69' }, 'a'],
  ['sol_connect', {}, /no Solana address/],
  ['sol_signMessage', { grantedSolana: 'sola' }, /Solana account .* any more/],
  ['eth_sendTransaction', { params: [{ from: address('b') }] }, /isn.t connected to this site/],
  ['eth_sendTransaction', { chainId: '0x7a69' }, /Unsupported network \(chain 31337\)/],
  ['eth_sign', {}, /support eth_sign/],
])('%s with %j concerns %s', (method, change, expected) => {
  const wallet = { accounts: [granted, active], account: active }
  const call = extSiteCall('1', { ...REQUEST, method, ...change }, wallet, async () => undefined)
  expect(call.refusal ?? call.account?.id).toMatch(
    typeof expected === 'string' ? new RegExp(`^${expected}$`) : expected,
  )
})
