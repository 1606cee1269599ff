import { afterEach, describe, expect, test, vi } from 'vitest'

import { fetchJson } from './fetchJson.ts'
import { jsonRpc } from './jsonRpc.ts'
import { type Fetch, serviceFetch, silenceServices } from './serviceFetch.ts'

const answering =
  (text: string, status = 200): Fetch =>
  async () =>
    new Response(text, { status })

describe('fetchJson', () => {
  test('gives the answer, and sends a body as JSON', async () => {
    const fetch = vi.fn<Fetch>(answering('{"price":2}'))
    expect(await fetchJson('https://x', { fetch, body: { of: 'MON' } })).toEqual({ price: 2 })
    expect(fetch.mock.calls[0]?.[1]).toMatchObject({
      method: 'POST',
      body: '{"of":"MON"}',
      headers: { 'content-type': 'application/json' },
    })
  })

  test('a refusal keeps its status and reason', async () => {
    await expect(fetchJson('https://x', { fetch: answering('too old', 400) })).rejects.toMatchObject({
      name: 'HttpError',
      status: 400,
      text: 'too old',
    })
  })

  test('the time limit holds for an answer that begins and never ends', async () => {
    const stalling: Fetch = async (_, init) =>
      new Response(
        new ReadableStream({
          start: (stream) => {
            init?.signal?.addEventListener('abort', () => stream.error(init.signal?.reason))
          },
        }),
      )
    await expect(fetchJson('https://x', { fetch: stalling, timeoutMs: 5 })).rejects.toMatchObject({
      name: 'TimeoutError',
    })
    const caller = new AbortController()
    const asked = fetchJson('https://x', { fetch: stalling, signal: caller.signal })
    setTimeout(() => caller.abort(), 1)
    await expect(asked).rejects.toMatchObject({ name: 'AbortError' })
  })
})

describe('jsonRpc', () => {
  const call = (text: string) => jsonRpc('https://x', 'getBalance', [], { fetch: answering(text) })

  test('an empty result is a result, a missing one is not', async () => {
    expect(await call('{"result":null}')).toBeNull()
    await expect(call('{}')).rejects.toThrow('bad response')
    await expect(call('[]')).rejects.toThrow('bad response')
  })

  test('a refusal keeps everything that the node said', async () => {
    await expect(
      call('{"error":{"code":-32002,"message":"nonce too low","cause":{"name":"X"}}}'),
    ).rejects.toMatchObject({ message: 'nonce too low', code: -32002, details: { cause: { name: 'X' } } })
  })
})

describe('services', () => {
  afterEach(() => {
    silenceServices()
    vi.unstubAllGlobals()
  })

  test('a silent service is asked nothing, the others go on', async () => {
    const fetch = vi.fn<Fetch>(answering('{}'))
    vi.stubGlobal('fetch', fetch)
    silenceServices('market', 'image')
    await expect(serviceFetch.market('https://prices')).rejects.toThrow('Privacy mode')
    expect(fetch).not.toHaveBeenCalled()
    await serviceFetch.node('https://node')
    silenceServices()
    await serviceFetch.market('https://prices')
    expect(fetch.mock.calls.map(([url]) => url)).toEqual(['https://node', 'https://prices'])
  })
})
