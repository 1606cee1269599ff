import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { currentToasts } from '#app/ui/toast.ts'
import { fakePhone } from '#orders/testing/fakePhone.ts'

import { BackgroundWatcher } from './BackgroundWatcher.tsx'

test('background watching starts only after the biometric check, and says when Android stops it', async () => {
  localStorage.setItem('zelvar-bg-window', '2h')
  let isLockedOut = true
  const { asked, tell } = fakePhone({
    checkBiometry: () => ({ isAvailable: true, strongBiometryIsAvailable: true }),
    internalAuthenticate: () => isLockedOut && Promise.reject(new Error('Too many attempts.')),
    start: () => ({ running: true }),
  })
  const starts = () => asked.filter(([method]) => method === 'start')
  render(<BackgroundWatcher orderCount={2} />)
  fireEvent.click(screen.getByRole('switch'))
  await screen.findByText('Too many attempts.')
  expect(starts()).toEqual([])

  isLockedOut = false
  fireEvent.click(screen.getByRole('switch'))
  await screen.findByText('On until you stop it')
  expect(starts()).toMatchObject([
    ['start', { text: 'ZELVAR is watching 2 orders', stopAfterMs: 28_800_000 }],
  ])
  fireEvent.click(await screen.findByText('Not now'))
  await screen.findByText('Allow background use')

  act(() => tell('stopped', { reason: 'timeout' }))
  await screen.findByText('Off')
  expect(currentToasts()).toMatchObject([{ kind: 'alert', text: expect.stringContaining('time limit') }])
})
