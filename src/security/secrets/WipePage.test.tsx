import 'fake-indexeddb/auto'

import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'

import { WipePage } from './WipePage.tsx'

afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test.each([
  ['two accounts of one phrase', ['hd w1', 'hd w1'], []],
  ['two phrases', ['hd w1', 'hd w2'], ['This device has 2 recovery phrases.']],
  ['a phrase and a key', ['hd w1', 'evm imported'], ['Accounts from a private key aren’t in the phrase.']],
])('before a wallet with %s goes, it says what one phrase doesn’t bring back', (_, held, said) => {
  const accounts = held.map((one) => {
    const [kind, walletId] = one.split(' ')
    return { kind, walletId } as WalletAccount
  })
  useWalletStore.setState({ accounts })
  render(<WipePage onClose={() => undefined} />)
  const warnings = [
    'This device has 2 recovery phrases.',
    'Accounts from a private key aren’t in the phrase.',
  ]
  for (const warning of warnings)
    expect(screen.queryAllByText((text) => text.startsWith(warning))).toHaveLength(
      said.includes(warning) ? 1 : 0,
    )
})

test.each([
  ['claimed', 0],
  ['open', 1],
])(
  'a pay link that is %s is told of %i times: nothing on another device leads to its money',
  async (status, times) => {
    await kvStore.set(`${sendKeys.payLinks}0x71`, [{ claimKey: '0x01', status }])
    await kvStore.set(appKeys.kovraProfile, 'profile')
    render(<WipePage onClose={() => undefined} />)
    await screen.findByText(/^Your Kovra passwords/)
    expect(screen.queryAllByText(/^Pay links that nobody has claimed/)).toHaveLength(times)
  },
)
