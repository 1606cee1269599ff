/*
 * Checks which order book a token opens, by rendering the hook inside a fake panels context and
 * calling what it returns.
 */
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'

import { useOpenKuru } from './useOpenKuru.ts'

const NVDAX = '0xc845b2894dbddd03858fd2d643b4ef725fe0849d'

// The native coin and its wrapped form share one book, and the NVDAx address counts on monad only.
test.each([
  ['monad', NVDAX, 'nvdax-usdc'],
  ['monad', 'native', 'mon-usdc'],
  ['monad', '0x3bd359c1119da7da1d913d1c4d2b7c461115433a', 'mon-usdc'],
  ['monad', '0x754704Bc059F8C67012fEd69BC8A327a5aafb603', undefined],
  ['ethereum', NVDAX, undefined],
])('on %s, %s leads to the book %s', (chainId, address, initialMarket) => {
  const panels = { open: vi.fn<() => void>(), has: () => true, close: () => undefined }
  const { result } = renderHook(useOpenKuru, {
    wrapper: ({ children }) => <PanelsContext value={panels}>{children}</PanelsContext>,
  })
  // Without a book the hook gives undefined, so the optional call does nothing and no panel opens.
  result.current({ chainId, address })?.()
  expect(panels.open.mock.calls).toEqual(initialMarket ? [['kuru', { initialMarket }]] : [])
})
