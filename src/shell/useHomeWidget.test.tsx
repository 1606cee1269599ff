import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { refreshWidget } from '#app/session/platform/homeWidget.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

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
  const worth = (totalUsd: number) =>
    ({
      totalUsd,
      rows: [{ chainId: 'monad', raw: 1n, usd: totalUsd }],
      chainErrors: [],
    }) as unknown as Portfolio
  const { rerender, unmount } = renderHook(({ portfolio }) => useHomeWidget(portfolio), {
    initialProps: { portfolio: undefined as Portfolio | undefined },
  })
  rerender({ portfolio: worth(1234.5) })
  rerender({ portfolio: { ...worth(0), rows: [], chainErrors: [{ chainId: 'monad', error: 'silent' }] } })
  await refreshWidget()
  rerender({ portfolio: worth(7) })
  await refreshWidget()
  unmount()
  await refreshWidget()
  expect(shown).toEqual(['$1,234.50', '$7.00', '$7.00'])
})
