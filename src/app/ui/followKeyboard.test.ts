import { afterEach, expect, test, vi } from 'vitest'

import { followKeyboard } from './followKeyboard.ts'

afterEach(() => vi.unstubAllGlobals())

test('sheets stand above the keyboard, and a closer look moves nothing', () => {
  const view = Object.assign(new EventTarget(), { height: 844, offsetTop: 0, scale: 1 })
  const kept = new Map<string, string>()
  vi.stubGlobal('window', { visualViewport: view, innerHeight: 844 })
  vi.stubGlobal('document', {
    documentElement: { style: { setProperty: (name: string, value: string) => kept.set(name, value) } },
  })
  const see = (seen: Partial<typeof view>) => {
    Object.assign(view, seen).dispatchEvent(new Event('resize'))
    return kept.get('--z-keyboard') ?? '0px'
  }
  followKeyboard()
  expect(see({ height: 790 })).toBe('0px') // the browser's own bar
  expect(see({ height: 508 })).toBe('336px')
  expect(see({ offsetTop: 100 })).toBe('236px') // the browser moved the field into sight
  expect(see({ height: 844, offsetTop: 0 })).toBe('0px')
  expect(see({ height: 422, scale: 2 })).toBe('0px')
})
