import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { refreshWidget } from '#app/session/platform/homeWidget.ts'

import { useHomeWidget } from './useHomeWidget.ts'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

test('the phone’s widget shows the balance as long as it is known', async () => {
  const shown: string[] = []
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async (_: string, __: string, { key, value }: { key?: string; value?: string } = {}) => {
      if (key === 'widget_balance' && value !== undefined) shown.push(value)
    },
  })
  const { rerender, unmount } = renderHook(({ total }) => useHomeWidget(total), {
    initialProps: { total: undefined as number | undefined },
  })
  rerender({ total: 1234.5 })
  rerender({ total: undefined })
  await refreshWidget()
  rerender({ total: 7 })
  await refreshWidget()
  unmount()
  await refreshWidget()
  expect(shown).toEqual(['$1,234.50', '$7.00', '$7.00'])
})
