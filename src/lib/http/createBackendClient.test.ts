import { expect, test } from 'vitest'

import { createBackendClient } from './createBackendClient.ts'

const client = createBackendClient({ base: 'https://wallet.example', key: 'k1' })

test('a request to the backend carries the access header beside its own', async () => {
  const echo: typeof fetch = async (url, init) => Response.json({ url, headers: init?.headers })
  expect(await client.json('/quote', { fetch: echo, headers: { a: 'b' } })).toMatchObject({
    url: 'https://wallet.example/quote',
    headers: { 'x-zelvar-key': 'k1', a: 'b' },
  })
})

test.each([
  'https://wallet.example.evil.example/mlws',
  'https://wallet.example@evil.example/mlws',
  'https://wallet.example:8443/mlws',
  'http://wallet.example/mlws',
  '//evil.example',
])('%s gets no key', (url) => {
  expect(client.headersFor(url)).toEqual({})
})
