import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { acceptTerms } from '#app/i18n/terms.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'

import { AppGate } from './AppGate.tsx'

afterEach(cleanup)

test('a browser that can’t open its database is asked again, and the phrase is still a way in', async () => {
  acceptTerms()
  const boot = vi.fn<() => Promise<void>>(async () => {
    useWalletStore.setState({ error: 'This didn’t work.' })
    throw new DOMException('', 'UnknownError')
  })
  useWalletStore.setState({ boot })
  render(<AppGate ready={Promise.resolve()} />)
  await screen.findByText(/The recovery phrase opens the wallet on any device/)
  boot.mockImplementation(async () => useWalletStore.setState({ booted: true, error: null }))
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  expect(await screen.findByRole('button', { name: 'I have a phrase' })).toBeDefined()
})
