import { expect, test } from 'vitest'

import { pagePolicy } from './contentPolicy.ts'
import { headersFile, headersFor } from './headersFile.ts'

const file = headersFile(pagePolicy())

test.each([
  ['/', []],
  ['/pay', []],
  ['/zkcheck', ['Cross-Origin-Opener-Policy', 'Cross-Origin-Embedder-Policy']],
  ['/assets/keyringWorker-1.js', ['Cross-Origin-Embedder-Policy']],
])('%s may not be framed, and is isolated where it proves', (path, more) => {
  const headers = headersFor(path, file)
  expect(headers.map(([name]) => name)).toEqual([
    'Content-Security-Policy',
    'Strict-Transport-Security',
    'X-Content-Type-Options',
    'Referrer-Policy',
    ...more,
  ])
  const [policy = ''] = headers.map(([, value]) => value)
  expect(policy).toMatch(/^default-src 'none'; .*; frame-ancestors 'none'$/)
  expect(policy).not.toMatch(/frame-src[^;]*'self'|unsafe-(?:inline|eval)'.*unsafe-/)
})
