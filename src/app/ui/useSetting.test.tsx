import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'

import { currentToasts } from './toast.ts'
import { useSetting } from './useSetting.ts'

test('a setting that can’t be stored stays as it was, and says so', async () => {
  const { result } = renderHook(() => useSetting('privacyMode'))
  useSettingsStore.setState({ update: () => Promise.reject(new DOMException('', 'UnknownError')) })
  await act(() => result.current[1](true))
  expect(result.current[0]).toBe(false)
  expect(currentToasts()).toMatchObject([{ text: 'This change couldn’t be saved.', kind: 'alert' }])
})
