import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { type Recogniser, useDictation } from './useDictation.ts'

afterEach(() => void vi.unstubAllGlobals())

function listen(start = vi.fn<() => never>()) {
  const made: Partial<Recogniser>[] = []
  vi.stubGlobal('webkitSpeechRecognition', function () {
    made.push({ start, stop: vi.fn<() => never>(), abort: vi.fn<() => never>() })
    return made.at(-1)
  })
  const hook = renderHook(useDictation)
  act(() => hook.result.current.start())
  return { ...hook, made }
}

test('words appear while they are spoken, and are trimmed at the end', () => {
  const { result, made } = listen()
  act(() => result.current.start())
  act(() => made[0]?.onresult?.({ results: [[{ transcript: 'sell my' }], [{ transcript: ' ETH ' }]] }))
  expect(result.current).toMatchObject({ heard: 'sell my ETH ', dictation: { text: 'sell my ETH ' } })
  act(() => made[0]?.onend?.())
  expect(result.current).toMatchObject({ heard: undefined, dictation: { text: 'sell my ETH' } })
  expect(made).toHaveLength(1)
})

test('the late end of a failed recogniser leaves the next one listening, until the sheet closes', () => {
  const { result, made, unmount } = listen()
  act(() => made[0]?.onerror?.())
  act(() => result.current.start())
  act(() => made[0]?.onend?.())
  expect(result.current).toMatchObject({ heard: '', dictation: undefined })
  unmount()
  expect(made[1]?.abort).toHaveBeenCalledOnce()
})

test('a start that is refused ends listening', () => {
  const refuse = vi.fn<() => never>(() => {
    throw new Error('not allowed')
  })
  expect(listen(refuse).result.current.heard).toBeUndefined()
})
