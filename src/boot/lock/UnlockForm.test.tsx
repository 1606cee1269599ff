import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { UnlockForm } from './UnlockForm.tsx'

afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test('a wrong password that is sent again and again counts as one guess', async () => {
  const unlock = vi.fn<() => Promise<void>>(async () => {
    useWalletStore.setState({ error: VAULT_AUTH_MESSAGE })
    throw new Error(VAULT_AUTH_MESSAGE)
  })
  useWalletStore.setState({ unlock, status: 'locked' })
  render(<UnlockForm />)
  const type = (value: string) => fireEvent.change(screen.getByLabelText('Password'), { target: { value } })
  const send = async () => {
    fireEvent.click(screen.getByRole('button', { name: 'Unlock' }))
    await waitFor(() => screen.getByRole('button', { name: 'Unlock' }))
    screen.getByText('That password doesn’t open this wallet.')
  }
  type('orbit lemom')
  for (let press = 0; press < 3; press++) await send()
  expect(unlock).toHaveBeenCalledOnce()
  type('orbit lemon')
  await send()
  expect(unlock).toHaveBeenCalledTimes(2)
})
