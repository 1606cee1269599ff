import { afterEach, expect, test, vi } from 'vitest'

import { getRememberedNearTokens, rememberNearToken } from './rememberedNearTokens.ts'

afterEach(() => void vi.unstubAllGlobals())

test('an account remembers its newest forty tokens, each once and only by a real id', () => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
  const ids = [' Owl.NEAR ', 'moth.tg', 'owl.near', 'a.testnet', 'a..near', 'f'.repeat(63)]
  expect(ids.map((id) => rememberNearToken('me', id))).toEqual([true, true, true, false, false, false])
  expect(getRememberedNearTokens('me')).toEqual(['moth.tg', 'owl.near'])
  for (let at = 0; at < 39; at++) rememberNearToken('me', `t${at}.near`)
  expect(getRememberedNearTokens('me').slice(-2)).toEqual(['t0.near', 'moth.tg'])
})
