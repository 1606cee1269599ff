import 'fake-indexeddb/auto'

import { act, cleanup, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { DappApproval } from '#guard/screens/DappApproval.tsx'
import { connectedSite, openTestWallet } from '#guard/testing/connectedSite.ts'

import { useMainView } from './useMainView.ts'

beforeEach(async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  localStorage.clear()
  await openTestWallet()
})
afterEach(cleanup)

function Home() {
  useMainView()
  return <DappApproval />
}

function Details() {
  useMainView()
  const [isOpen, setOpen] = useState(true)
  return isOpen && <BottomSheet onClose={() => setOpen(false)}>A payment</BottomSheet>
}

const SHELLS = ['simple', 'power'] as const

test.each(SHELLS)(
  'a step back over the %s home closes what lies on it, and stays in the wallet',
  async (uiMode) => {
    useSettingsStore.setState({ uiMode })
    history.replaceState('home', '')
    render(<Details />)
    await vi.waitFor(() => expect(history.state).not.toBe('home'))
    history.back()
    await vi.waitFor(() => expect(screen.queryByText('A payment')).toBeNull())
    expect(history.state).toBe('home')
  },
)

test.each(SHELLS)(
  'a step back over the %s home rejects what a site asks, and stays in the wallet',
  async (uiMode) => {
    useSettingsStore.setState({ uiMode })
    history.replaceState('home', '')
    render(<Home />)
    let answers: readonly unknown[] = []
    await act(async () => {
      ;({ answers } = await connectedSite().ask('personal_sign', ['Hi']))
    })
    await screen.findByRole('button', { name: 'Approve' })
    await vi.waitFor(() => expect(history.state).not.toBe('home'))
    history.back()
    await vi.waitFor(() => expect(answers).toEqual([{ is: 'rejected' }]))
    await vi.waitFor(() => expect(history.state).toBe('home'))
  },
)
