import 'fake-indexeddb/auto'

import { render, screen } from '@testing-library/react'
import { parseEther, toHex } from 'viem'
import { afterAll, expect, test, vi } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { sendMail } from '#messaging/sending/sendMail.ts'
import { twoWallets } from '#messaging/testing/twoWallets.ts'

import { RefusedText } from './RefusedText.tsx'

const { world, origin } = await listeningWorld({ with: ['mail'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => void vi.unstubAllGlobals())

test('under a text that the mail key can’t pay for, MON is added by the smallest sum that is enough', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const { accounts } = await ann.keyring.state()
  const account = accounts.find(({ id }) => id === ann.accountId)
  await world.fund('monad', account?.evmAddress ?? '', '5')
  const engine = await world.evm('monad')
  await engine.ask('anvil_setBalance', [ann.key, toHex(parseEther('0.05'))])
  await (
    await sendMail(ann, bob.key, 'hello')
  ).posting
  render(
    <RefusedText
      mailer={ann}
      account={account}
      contactKey={bob.key}
      busy={false}
      onRetry={() => undefined}
    />,
  )
  expect(await screen.findByRole('button', { name: 'Add 0.05 MON' })).toBeTruthy()
  screen.getByText(/^The mail key is out of gas/)
})
