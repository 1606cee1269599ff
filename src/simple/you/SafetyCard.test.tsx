import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { SafetyCard } from './SafetyCard.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

test.each([
  { passkeys: true, backup: false, title: 'Two safety steps are left', ring: '0/2' },
  { passkeys: true, backup: true, title: 'One safety step is left', ring: '1/2' },
  { passkeys: false, backup: false, title: 'One safety step is left', ring: '0/1' },
  { passkeys: false, backup: true, title: 'All safety steps are done', ring: '1/1' },
])('only what this browser can do counts: $title of $ring', ({ passkeys, backup, title, ring }) => {
  vi.stubGlobal('isSecureContext', true)
  vi.stubGlobal('PublicKeyCredential', passkeys ? {} : undefined)
  render(<SafetyCard passkey={false} backup={backup} noteBackup={() => undefined} />)
  screen.getByRole('heading', { name: title })
  screen.getByRole('img', { name: ring })
  expect(screen.queryByText('Passkey') !== null).toBe(passkeys)
})
