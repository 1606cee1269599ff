import 'fake-indexeddb/auto'

import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { createSettingsStore, useSettingsStore } from '#app/settings/settings.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'
import { pause } from '#lib/pause.ts'

import { chooseSkin, editTheme } from './skinEdits.ts'

const shown = () => useSettingsStore.getState().skin

/** As the next visit finds it. */
async function stored() {
  const settings = createSettingsStore()
  await settings.getState().load()
  return settings.getState().skin
}

beforeEach(() => useSettingsStore.getState().forget(deleteKvDatabase))
afterEach(() => vi.restoreAllMocks())

test('a dragged slider shows every step and is stored once', async () => {
  const write = vi.spyOn(kvStore, 'set')
  for (let dim = 10; dim <= 60; dim += 10) {
    editTheme({ dim })
    expect(shown()).toMatchObject({ id: 'custom', custom: { dim } })
  }
  await expect.poll(stored).toMatchObject({ id: 'custom', custom: { dim: 60 } })
  expect(write).toHaveBeenCalledOnce()
})

test('a skin that is chosen right after an edit stays, and the edit too', async () => {
  editTheme({ accent: '#ff7a1a' })
  chooseSkin({ id: 'tide' })
  await expect.poll(stored).toMatchObject({ id: 'tide', custom: { accent: '#ff7a1a' } })
  expect(await stored()).toEqual(shown())
})

test('storing an older look doesn’t bring it back', async () => {
  const write = kvStore.set.bind(kvStore)
  let isOlderStored = false
  vi.spyOn(kvStore, 'set').mockImplementation(async (...entry) => {
    await pause(50)
    editTheme({ blur: 9 })
    vi.restoreAllMocks()
    const key = await write(...entry)
    isOlderStored = true
    return key
  })
  editTheme({ blur: 3 })
  await expect.poll(() => isOlderStored).toBe(true)
  expect(shown().custom.blur).toBe(9)
  await expect.poll(stored).toEqual(shown())
})
