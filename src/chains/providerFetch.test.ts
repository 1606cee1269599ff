import { expect, test } from 'vitest'

import { guardedProviderFetch } from './providerFetch.ts'

const answering = (status: number) => async () => new Response(null, { status })

test('an answer about the trade comes back, a passing fault is thrown', async () => {
  expect((await guardedProviderFetch('lifi', answering(404), 'https://x')).status).toBe(404)
  await expect(guardedProviderFetch('lifi', answering(429), 'https://x')).rejects.toMatchObject({
    status: 429,
  })
  await expect(guardedProviderFetch('lifi', answering(502), 'https://x')).rejects.toThrow(
    'lifi unavailable (502)',
  )
  const broken = () => Promise.reject(new TypeError('Failed to fetch'))
  await expect(guardedProviderFetch('candor', broken, 'https://x')).rejects.toMatchObject({
    status: 'network',
  })
})
