import { recoverMessageAddress } from 'viem'
import { expect, test } from 'vitest'

import { testContext } from '#keyring/worker/testContext.ts'

import { signPersonalMessage } from './signPersonalMessage.ts'

test.each([
  ['hello', 'hello'],
  ['0x', { raw: '0x' }],
  ['0x68c3a9', { raw: '0x68c3a9' }],
  ['0xzz', '0xzz'],
] as const)('%s is signed by the account', async (message, signed) => {
  const context = await testContext()
  const signature = await signPersonalMessage(context, 'hd:w1:1', message)
  const address = await recoverMessageAddress({ message: signed, signature })
  expect(address).toBe(context.accounts()[1]?.evmAddress)
})

test('hex of odd length is refused', async () => {
  await expect(signPersonalMessage(await testContext(), 'hd:w1:0', '0x123')).rejects.toThrow(
    'Refusing to sign: odd-length hex is not a valid message.',
  )
})
