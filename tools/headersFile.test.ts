/*
 * Writes the public policy into the headers file and reads it back, so the check covers both the
 * format and its parser.
 */
import { expect, test } from 'vitest'

import { pagePolicy } from './contentPolicy.ts'
import { headersFile, headersIn } from './headersFile.ts'

test('no site may frame the public app, nor may it frame itself or run a script written into a page', () => {
  const headers = Object.fromEntries(headersIn(headersFile(pagePolicy())))
  expect(headers).toMatchObject({ 'X-Content-Type-Options': 'nosniff', 'Referrer-Policy': 'strict-origin' })
  const policy = headers['Content-Security-Policy'] ?? ''
  expect(policy).toMatch(/^default-src 'none'; .*; frame-ancestors 'none'$/)
  // `[^;]*` stays within `frame-src`, so `'self'` may stand in other directives.
  expect(policy).not.toMatch(/'unsafe-inline'|'unsafe-eval'|frame-src[^;]*'self'/)
})
