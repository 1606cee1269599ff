import { afterAll, afterEach, expect, test, vi } from 'vitest'

import type { Fetch } from '#lib/http/serviceFetch.ts'
import { createWorld } from '#world/world.ts'

import { cloudBackend } from './cloudBackend.ts'
import { CLOUD_PROVIDERS, cloudModelFor } from './cloudProviders.ts'
import { listCloudModels } from './listCloudModels.ts'

const world = await createWorld({ with: ['models'] })
afterAll(() => world.close())
afterEach(() => void vi.useRealTimers())

const KEY = 'sk-secret'

async function ask(
  providerId: string,
  fetch: Fetch,
  { apiKey = KEY, signal }: { apiKey?: string; signal?: AbortSignal } = {},
) {
  const backend = cloudBackend({ providerId, model: cloudModelFor(providerId), apiKey }, fetch)
  let text = ''
  for await (const piece of backend.streamChat(
    [
      { role: 'system', content: 'rules' },
      { role: 'user', content: 'hi' },
    ],
    signal,
  ))
    text += piece
  return text
}

/** Answers with these events, one byte at a time. */
function sending(...events: object[]): Fetch {
  const bytes = new TextEncoder().encode(
    events.map((event) => `data: ${JSON.stringify(event)}`).join('\r\n\r\n'),
  )
  return async () =>
    new Response(
      new ReadableStream({
        start: (stream) => {
          for (const byte of bytes) stream.enqueue(Uint8Array.of(byte))
          stream.close()
        },
      }),
    )
}

const refusing =
  (status: number, body: string): Fetch =>
  async () =>
    new Response(body, { status })
const silent: Fetch = (_, init) =>
  new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('cut'))))

test.each(CLOUD_PROVIDERS)(
  '$id streams its answer, and only its own host gets the key',
  async ({ id, base }) => {
    world.feature('models').answerWith((messages) => messages.map(({ content }) => content).join(' and '))
    const fetch = vi.fn<Fetch>(world.fetch)
    expect(await ask(id, fetch)).toBe('rules and hi')
    // OpenAI's first model refuses max_tokens, and is asked again without it.
    expect(fetch).toHaveBeenCalledTimes(id === 'openai' ? 2 : 1)
    for (const [url, init] of fetch.mock.calls) {
      expect([(url as string).startsWith(`${base}/`), init?.redirect]).toEqual([true, 'error'])
      expect(JSON.stringify([url, init?.body])).not.toContain(KEY)
    }
  },
)

test('lines and letters that are split across reads are put together', async () => {
  expect(
    await ask('xai', sending(...['€1', ' 残高'].map((content) => ({ choices: [{ delta: { content } }] })))),
  ).toBe('€1 残高')
})

test.each<[string, Fetch, string]>([
  ['xai', refusing(400, 'no such model'), 'Model error 400: no such model'],
  ['xai', refusing(401, `${KEY} is wrong`), 'Model error 401: … is wrong'],
  ['xai', sending({ error: {} }), 'Model error: unknown error'],
  [
    'xai',
    sending({ choices: [{ finish_reason: 'length' }] }),
    'grok-4.6 used its whole reply allowance thinking',
  ],
  ['xai', sending({ choices: [{ finish_reason: 'content_filter' }] }), 'an empty reply (content_filter).'],
  ['anthropic', refusing(401, ''), 'Anthropic rejected that API key.'],
  ['anthropic', refusing(429, '{}'), 'claude-opus-5-5 is rate-limited'],
  ['anthropic', refusing(529, '{"error":{"message":"Overloaded"}}'), 'Claude error 529: Overloaded'],
  ['anthropic', sending({ type: 'error', error: { message: 'Oops' } }), 'Claude error : Oops'],
  [
    'anthropic',
    sending({ delta: { type: 'text_delta', text: 'So' } }, { delta: { stop_reason: 'refusal' } }),
    'declined to answer',
  ],
  ['anthropic', sending({ delta: { stop_reason: 'max_tokens' } }), 'reply allowance and never answered'],
  ['nobody', silent, 'no endpoint configured'],
])('%s fails with a sentence: %#', async (providerId, fetch, sentence) => {
  await expect(ask(providerId, fetch)).rejects.toThrow(sentence)
})

test.each([
  [' ', 'Add your API key'],
  ['sk-a\nb', 'doesn’t look like an API key'],
])('the key %j is not sent', async (apiKey, sentence) => {
  await expect(ask('xai', silent, { apiKey })).rejects.toThrow(sentence)
})

test('an abort ends quietly, and a silent provider is given up', async () => {
  vi.useFakeTimers()
  const stop = new AbortController()
  const endings = Promise.all([ask('xai', silent, { signal: stop.signal }), ask('xai', silent).catch(String)])
  await vi.advanceTimersByTimeAsync(1)
  stop.abort()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(await endings).toEqual(['', expect.stringContaining('stopped answering')])
})

test('only models that call tools are listed, newest first, and a retired one is replaced', async () => {
  expect(await listCloudModels('openrouter', world.fetch)).toEqual([
    { id: 'local/fresh', label: 'local/fresh' },
    { id: 'local/steady', label: 'Steady' },
  ])
  expect(await listCloudModels('xai', silent)).toEqual([])
  expect(cloudModelFor('openai', 'gpt-4o')).toBe('gpt-6-astra')
})
