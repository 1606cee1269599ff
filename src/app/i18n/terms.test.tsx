import { afterEach, expect, test, vi } from 'vitest'

import { acceptTerms, readTermsAcceptance, termsAccepted } from './terms.ts'

afterEach(() => {
  localStorage.clear()
  vi.unstubAllGlobals()
})

test('the accepted version opens the gate, an older one doesn’t', () => {
  expect(termsAccepted()).toBe(false)
  const acceptance = acceptTerms(undefined, new Date('2026-09-01T10:00:00Z'))
  expect(acceptance).toEqual({ version: '2026-08-11', at: '2026-09-01T10:00:00.000Z' })
  expect(readTermsAcceptance()).toEqual(acceptance)
  expect([termsAccepted(), termsAccepted('2027-01-01')]).toEqual([true, false])
})

test.each(['{}', 'null', '2', '{"version":"2026-08-11","at":""}', '{"version'])(
  '%s is no acceptance',
  (stored) => {
    localStorage.setItem('zelvar-terms-accepted', stored)
    expect(termsAccepted()).toBe(false)
  },
)

test('a browser that stores nothing lets the person in for this visit', () => {
  vi.stubGlobal('localStorage', {
    getItem: () => {
      throw new Error('denied')
    },
    setItem: () => {
      throw new Error('denied')
    },
    clear: () => undefined,
  })
  expect(acceptTerms().version).toBe('2026-08-11')
  expect(termsAccepted()).toBe(false)
})
