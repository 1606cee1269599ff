import 'fake-indexeddb/auto'

import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { parseEther, toHex } from 'viem'
import { afterAll, expect, test, vi } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { sendMail } from '#messaging/sending/sendMail.ts'
import { twoWallets } from '#messaging/testing/twoWallets.ts'

import { RefusedText } from './RefusedText.tsx'

const { world, origin } = await listeningWorld({ with: ['mail'] })
vi.stubGlobal('fetch', world.fetch)
afterAll(() => void vi.unstubAllGlobals())

test('under a text that the mail key can’t pay for, MON is added by the smallest sum that is enough, once', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const { mailAddress, signEvmTransaction } = ann.keyring as typeof keyring
  Object.assign(keyring, { mailAddress, signEvmTransaction })
  const { accounts } = await ann.keyring.state()
  const account = accounts.find(({ id }) => id === ann.accountId)
  await world.fund('monad', account?.evmAddress ?? '', '5')
  const engine = await world.evm('monad')
  await engine.ask('anvil_setBalance', [ann.key, toHex(parseEther('0.05'))])
  await (
    await sendMail(ann, bob.key, 'hello')
  ).posting
  const onRetry = vi.fn<() => void>()
  render(<RefusedText mailer={ann} account={account} contactKey={bob.key} busy={false} onRetry={onRetry} />)
  const add = await screen.findByRole('button', { name: 'Add 0.05 MON' })
  screen.getByText(/^The mail key is out of gas/)
  await waitFor(() => expect(add.matches('[aria-disabled]')).toBe(false))
  fireEvent.click(add)
  await waitFor(() => expect(onRetry).toHaveBeenCalledOnce())
  await waitFor(() => expect(screen.queryByRole('button', { name: /^Add/ })).toBeNull())
})
