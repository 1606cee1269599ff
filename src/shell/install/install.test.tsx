import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, test } from 'vitest'

import { InstallButton } from './InstallButton.tsx'
import { type InstallPrompt, keepInstallPrompt } from './installPrompt.ts'

beforeAll(keepInstallPrompt)
afterEach(() => {
  cleanup()
  window.__zelvarInstallPrompt = undefined
})

/** A browser that could install the app. It counts how often it was asked to. */
function offer(outcome: 'accepted' | 'dismissed') {
  let shown = 0
  const event = Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
    prompt: () => Promise.resolve(shown++),
    userChoice: Promise.resolve({ outcome }),
  }) as InstallPrompt
  window.dispatchEvent(event)
  return { event, shown: () => shown }
}
const button = () => screen.queryByRole('button', { name: 'Add to the home screen' })

test('an offer that came before the screen is shown once, on a press', async () => {
  const early = offer('dismissed')
  expect(early.event.defaultPrevented).toBe(true)
  render(<InstallButton />)
  await act(async () => fireEvent.click(button() as HTMLElement))
  expect(early.shown()).toBe(1)
  expect(button()).toBeNull()

  let late = early
  act(() => {
    late = offer('accepted')
  })
  await act(async () => fireEvent.click(button() as HTMLElement))
  expect(late.shown()).toBe(1)
  act(() => void offer('accepted'))
  expect(button()).toBeNull()
})

test('nothing stands there where the browser can’t install', () => {
  render(<InstallButton />)
  expect(button()).toBeNull()
})
