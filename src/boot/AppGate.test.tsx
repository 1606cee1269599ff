import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { acceptTerms } from '#app/i18n/terms.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { pause } from '#lib/pause.ts'

import { AppGate } from './AppGate.tsx'
import { reloadWhenIdle } from './keepAppFresh.ts'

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

test('after a removal the next wallet begins with the terms, which say why the last one went', async () => {
  acceptTerms()
  useWalletStore.setState({ boot: async () => undefined, booted: true, status: 'locked', error: null })
  render(<AppGate ready={Promise.resolve()} />)
  await screen.findByRole('button', { name: 'Unlock' })
  act(() => useWalletStore.setState({ status: 'uninitialized', error: 'Too many wrong passwords' }))
  await screen.findByText('Too many wrong passwords')
  fireEvent.click(await screen.findByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: 'Continue' }))
  expect(await screen.findByRole('button', { name: 'I have a phrase' })).toBeDefined()
})

test('an update waits while a backup file may be on its way in', async () => {
  acceptTerms()
  useWalletStore.setState({ boot: async () => undefined, booted: true, status: 'uninitialized', error: null })
  render(<AppGate ready={Promise.resolve()} />)
  const more = await screen.findByRole('button', { name: 'More ways in' })
  fireEvent.click(more)
  await screen.findByRole('button', { name: 'Restore a backup file' })
  const reload = vi.fn<() => void>()
  const waiting = reloadWhenIdle(reload)
  await pause(20)
  expect(reload).not.toHaveBeenCalled()
  fireEvent.click(more)
  await waiting
  expect(reload).toHaveBeenCalledOnce()
})
