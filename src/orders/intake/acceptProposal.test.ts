import { beforeEach, expect, test, vi } from 'vitest'

import { useProposalRequest } from '#app/session/proposalRequest.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { bytesToBase64url } from '#lib/encoding/base64url.ts'
import { fakeLocalStorage } from '#orders/testing/fakePhone.ts'
import { rememberArmedWatch } from '#orders/watches/armedWatches.ts'

import { acceptProposal } from './acceptProposal.ts'

const [one, two] = ['a', 'b'].map((id) => ({ id, evmAddress: `0x${id}` }) as WalletAccount)
const action = { tool: 'sell', token: 'ABC', amount: '5' }
const payload = bytesToBase64url(new TextEncoder().encode(JSON.stringify(action)))

beforeEach(() => {
  fakeLocalStorage()
  useProposalRequest.setState({ request: null })
})

test.each([
  ['the open account', ['0xa'], 'a', true],
  ['another account', ['0xb'], 'b', true],
  ['both', ['0xa', '0xb'], 'a', true],
  ['an account that is gone', ['0xc'], 'a', false],
])('the alert of %s opens under its own account, or not at all', async (_, owners, opened, isOffered) => {
  useWalletStore.setState({
    accounts: [one, two] as WalletAccount[],
    account: one as WalletAccount,
    setActiveAccount: vi.fn<(id: string) => Promise<void>>(async (id) =>
      useWalletStore.setState({ account: (id === 'a' ? one : two) as WalletAccount }),
    ),
  })
  for (const [id, owner] of owners.entries()) rememberArmedWatch(String(id), action, owner)
  await acceptProposal(payload, 'push')
  expect([useWalletStore.getState().account?.id, useProposalRequest.getState().request !== null]).toEqual([
    opened,
    isOffered,
  ])
})
