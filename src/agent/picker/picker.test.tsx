import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { DUSKEL, HALVORN, HALVORN_32, TALMIRE, VESTRAN } from '#agent/backend/local/localModels.ts'
import { scriptedBackend } from '#agent/testing/scriptedBackend.ts'
import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { asPublicProfile } from '#config/testing/asPublicProfile.ts'

import { CloudForm } from './CloudForm.tsx'
import { holdLeanMemory } from './leanMemory.ts'
import { loadWithStepDown } from './loadWithStepDown.ts'
import { storedChoice } from './modelChoice.ts'
import { formatBytes } from './modelStore.ts'

afterEach(() => void vi.unstubAllGlobals())

async function loadLargest(error: string, fits: string, isPinned = (_: string) => true) {
  vi.stubGlobal('navigator', { userAgent: '', gpu: {} })
  const tried: string[] = []
  const open = ({ model }: { model: string }) => ({
    ...scriptedBackend(),
    ensureReady: async () => {
      tried.push(model)
      if (model !== fits) throw new Error(error)
    },
  })
  return {
    tried,
    result: await loadWithStepDown({ kind: 'local', model: TALMIRE }, vi.fn<() => never>(), {
      open,
      isPinned,
    }),
  }
}

test('out of memory, it steps down until a model fits and says so', async () => {
  expect(await loadLargest('out of memory', DUSKEL)).toMatchObject({
    tried: [TALMIRE, VESTRAN, HALVORN, HALVORN_32, DUSKEL],
    result: {
      choice: { model: DUSKEL },
      greeting: 'TALMIRE doesn’t run on this device, so DUSKEL answers instead.',
    },
  })
})

test('it passes over presets without a checksum, and names the last that had no room', async () => {
  expect(await loadLargest('out of memory', 'none', (id) => id === TALMIRE || id === DUSKEL)).toMatchObject({
    tried: [TALMIRE, DUSKEL],
    result: { status: expect.stringContaining('give DUSKEL enough memory'), detail: 'Error: out of memory' },
  })
})

test('any other failure downloads no second model', async () => {
  expect((await loadLargest('404', DUSKEL)).tried).toEqual([TALMIRE])
})

test('a key does not follow the person to another provider', () => {
  const stored = { kind: 'cloud', providerId: 'openrouter', model: 'm', key: 'sk-or' } as const
  const onChange = vi.fn<() => void>()
  render(<CloudForm value={stored} stored={stored} chosen onChange={onChange} />)
  fireEvent.change(screen.getByLabelText('Provider'), { target: { value: '2' } })
  expect(onChange).toHaveBeenCalledWith({ kind: 'cloud', providerId: 'xai', model: 'grok-4.6', key: '' })
})

test('the page stays lean until every hold is released, however often one is', () => {
  const [first, second] = [holdLeanMemory(), holdLeanMemory()]
  first()
  first()
  expect(document.documentElement.dataset['leanMemory']).toBe('1')
  second()
  expect(document.documentElement.dataset['leanMemory']).toBeUndefined()
})

test('a build without a model for the device begins with the cloud', async () => {
  expect(storedChoice(DEFAULT_SETTINGS.agent).kind).toBe('local')
  await asPublicProfile()
  const fresh = await import('./modelChoice.ts')
  expect(fresh.storedChoice(DEFAULT_SETTINGS.agent).kind).toBe('cloud')
})

test('sizes are decimal', () => {
  expect([1.5e9, 12e9, 219e6, 999].map(formatBytes)).toEqual(['1.5 GB', '12 GB', '219 MB', '999 B'])
})
