/*
 * Checks what stands in place of a screen that throws while it renders. `Screen` throws whatever
 * `fault` holds, so a test sets `fault` before it renders and clears it when the next try has to
 * succeed. The message of the error decides whether it counts as missing code, and a stubbed
 * `fetch` plays the host.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { CACHE_PREFIX } from '#sw/offlineFiles.ts'

import { PanelErrorBoundary } from './PanelErrorBoundary.tsx'

let fault: Error | undefined
function Screen() {
  if (fault) throw fault
  return <p>the screen</p>
}

// Caught errors are logged by the boundary, which would fill the output of the tests.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  useLocaleStore.setState({ locale: 'en' })
})

test('a broken screen says so, and “Back” tries it again', () => {
  // The message has 201 characters and 200 are shown: the 199 of `x` and the `y`, but not the `z`.
  fault = new TypeError(`${'x'.repeat(199)}yz`)
  render(
    <PanelErrorBoundary label="Send">
      <Screen />
    </PanelErrorBoundary>,
  )
  expect(screen.getByRole('heading').textContent).toBe('This didn’t open')
  expect(screen.getByText(/^Send ran into a problem/)).toBeTruthy()
  expect(screen.getByText(`${'x'.repeat(199)}y`)).toBeTruthy()
  // Cleared before the press, because "Back" without an `onBack` renders `Screen` again at once.
  fault = undefined
  fireEvent.click(screen.getByRole('button', { name: 'Back' }))
  expect(screen.getByText('the screen')).toBeTruthy()
})

test('missing code means a newer version only where the host answers', async () => {
  vi.useFakeTimers()
  const host = vi.fn<() => Promise<Response>>().mockResolvedValue(new Response())
  vi.stubGlobal('fetch', host)
  fault = new TypeError('Failed to fetch dynamically imported module: /send.js')
  const draw = () =>
    render(
      <PanelErrorBoundary label="Send" inline>
        <Screen />
      </PanelErrorBoundary>,
    )
  draw()
  // Moves no time, but lets the pending answer of the host settle inside `act`.
  await act(() => vi.advanceTimersByTimeAsync(0))
  expect(screen.getByRole('heading').textContent).toBe('ZELVAR has been updated')
  cleanup()

  // Fails for one call only. The next question, 3000 ms later, gets the response from above, and
  // the screen opens without a press.
  host.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  draw()
  await act(() => vi.advanceTimersByTimeAsync(0))
  expect(screen.getByText('Send opens once there is a connection.')).toBeTruthy()
  fault = undefined
  await act(() => vi.advanceTimersByTimeAsync(3000))
  expect(screen.getByText('the screen')).toBeTruthy()
})

test('a reload drops the app’s own files, not what others keep beside them', async () => {
  const dropped: string[] = []
  vi.stubGlobal('caches', {
    // One cache with the app's prefix and one without: only the first may be dropped.
    keys: async () => [`${CACHE_PREFIX}old`, 'models'],
    delete: async (name: string) => dropped.push(name),
  })
  vi.stubGlobal('fetch', async () => new Response())
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => undefined)
  fault = new TypeError('Failed to fetch dynamically imported module: /send.js')
  render(
    <PanelErrorBoundary label="Send">
      <Screen />
    </PanelErrorBoundary>,
  )
  fireEvent.click(await screen.findByRole('button', { name: 'Reload' }))
  await vi.waitFor(() => expect(reload).toHaveBeenCalled())
  expect(dropped).toEqual([`${CACHE_PREFIX}old`])
})

test('an English label stays out of a Chinese sentence', () => {
  fault = new Error('no')
  render(
    <PanelErrorBoundary label="Send" inline>
      <Screen />
    </PanelErrorBoundary>,
  )
  expect(screen.getByRole('heading').textContent).toBe('Send didn’t load')
  // The failure is already on the screen, so this also proves that a change of language redraws
  // it.
  act(() => useLocaleStore.setState({ locale: 'zh' }))
  expect(screen.getByRole('heading').textContent).toBe('这个部分没有加载出来')
})
