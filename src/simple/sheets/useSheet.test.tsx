import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { afterSheet } from '#app/navigation/sheetInFront.ts'
import { useModalLock } from '#app/ui/useModalLock.ts'

import { useSheet } from './useSheet.ts'

test('a panel that something outside asks for waits until the sheet has left', async () => {
  const { result } = renderHook(() => useSheet())
  const panel = vi.fn<() => void>()
  const open = () => afterSheet(panel)
  open()
  expect(panel, 'without a sheet at once').toHaveBeenCalledOnce()
  act(() => result.current.openSheet({ k: 'add' }))
  act(open)
  expect(panel).toHaveBeenCalledOnce()
  // As the browser answers the step back.
  act(() => void window.dispatchEvent(new PopStateEvent('popstate')))
  await waitFor(() => expect(result.current.sheet).toBeUndefined())
  await waitFor(() => expect(panel).toHaveBeenCalledTimes(2))
})

test('a step back leads from a later page to the first, and only then closes the sheet', async () => {
  const { result } = renderHook(() => useSheet())
  const page = renderHook(() => useModalLock(() => result.current.close()))
  const back = vi.fn<() => void>(() => laterPage.unmount())
  const laterPage = renderHook(() => useModalLock(back))
  act(() => result.current.openSheet({ k: 'send' }))
  const stepBack = (state: unknown = null) => {
    history.replaceState(null, '')
    act(() => void window.dispatchEvent(new PopStateEvent('popstate', { state })))
  }
  // From what a site asked over the sheet.
  stepBack({ simpleSheet: 'send' })
  expect(back).not.toHaveBeenCalled()
  stepBack()
  expect(back).toHaveBeenCalledOnce()
  expect(result.current).toMatchObject({ sheet: { k: 'send' }, leaving: false })
  expect(history.state).toEqual({ simpleSheet: 'send' })
  stepBack()
  await waitFor(() => expect(result.current.sheet).toBeUndefined())
  page.unmount()
})
