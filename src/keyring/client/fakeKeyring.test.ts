import { recoverMessageAddress } from 'viem'
import { expect, test } from 'vitest'

import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'

test('a page signs with an account of its wallet, and not after a lock', async () => {
  const keyring = await fakeKeyring()
  const [account] = (await keyring.state()).accounts
  const signature = await keyring.signPersonalMessage('hd:w1:0', 'hello')
  expect(await recoverMessageAddress({ message: 'hello', signature })).toBe(account?.evmAddress)
  await keyring.lock()
  await expect(keyring.signPersonalMessage('hd:w1:0', 'hello')).rejects.toThrow('Wallet is locked')
})
