import { expect, onTestFinished, test, vi } from 'vitest'

import { holdModal, whenNoModal } from '#app/session/modalHolds.ts'
import { pushOpenPanel } from '#app/ui/openPanels.ts'

import { openOnAutofillSave } from './openOnAutofillSave.ts'

test('a captured login opens Kovra once a busy sheet is done, and leaves an open Kovra alone', async () => {
  let capture: (() => void) | undefined
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async () => ({}),
    nativeCallback: (_plugin: string, _method: string, _options: object, hear?: () => void) => {
      capture = hear
      return '1'
    },
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const opened: string[] = []
  onTestFinished(openOnAutofillSave({ panels: { open: (id: string) => void opened.push(id) } }))

  const closeKovra = pushOpenPanel('passwords')
  capture?.()
  closeKovra()
  await whenNoModal()
  const release = holdModal()
  capture?.()
  await Promise.resolve()
  expect(opened).toEqual([])
  release()
  await expect.poll(() => opened).toEqual(['passwords'])
})
