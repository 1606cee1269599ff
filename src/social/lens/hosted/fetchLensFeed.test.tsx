import { beforeEach, expect, test } from 'vitest'

import type { Fetch } from '#lib/http/serviceFetch.ts'

import { fetchLensFeed } from './fetchLensFeed.ts'

const now = () => Math.floor(Date.now() / 1000)
const post = (id: string) => ({ id, at: now(), author: { address: `0x${'ab'.repeat(20)}` }, text: id })
const serving =
  (file: unknown): Fetch =>
  async () =>
    file === undefined ? new Response('', { status: 502 }) : Response.json(file)
const file = (id: string, updatedAt = now()) => ({ v: 1, updatedAt, items: [post(id)] })
const ids = async (fetch: Fetch) => {
  const { file, state } = await fetchLensFeed(true, fetch)
  return [state, ...(file?.items ?? []).map(({ id }) => id)]
}
beforeEach(() => localStorage.clear())

test('an older copy stands in for a file that can’t be read, or is older', async () => {
  expect(await ids(serving(undefined))).toEqual(['unavailable'])
  expect(await ids(serving(file('a')))).toEqual(['fresh', 'a'])
  expect(await ids(serving({ v: 1, updatedAt: 5 }))).toEqual(['stale', 'a'])
  expect(await ids(serving(file('b', now() - 100)))).toEqual(['fresh', 'a'])
})

test('a copy from the future gives way', async () => {
  expect(await ids(serving(file('a', now() + 7200)))).toEqual(['fresh', 'a'])
  expect(await ids(serving(file('b')))).toEqual(['fresh', 'b'])
})
