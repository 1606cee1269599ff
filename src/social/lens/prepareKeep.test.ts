import 'fake-indexeddb/auto'

import { afterAll, expect, test, vi } from 'vitest'

import { decodePost } from '#core/social/post/postBlob.ts'
import { lensTopic } from '#core/social/records/topics.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { orThrow } from '#lib/outcome.ts'
import { inscribePost } from '#social/inscription/inscribePost.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { drawScene } from '#world/social/drawScene.ts'

import type { LensFeedPost } from './hosted/lensFeedFile.ts'
import { type Keep, prepareKeep } from './prepareKeep.ts'

const { world, newPersona } = await socialWorld()
afterAll(() => world.close())

const post: LensFeedPost = {
  id: 'a1',
  slug: 'a1',
  at: 1_700_000_000,
  app: '',
  author: { address: `0x${'ab'.repeat(20)}`, handle: 'mira', name: null, picture: null },
  text: 'Hello',
  images: ['png', 'svg', 'huge', 'gone'].map((name) => `https://api.grove.storage/${name}`),
  video: false,
  stats: { likes: 0, comments: 0, reposts: 0 },
}
const fetch: Fetch = async (url) => {
  const name = (url as string).split('/').at(-1)
  const as = (type: string, length = '9') => ({ headers: { 'content-type': type, 'content-length': length } })
  if (name === 'png')
    return new Response(new Uint8Array(drawScene([1, 2, 3], [4, 5, 6], 1, 8, 8)), as('image/png'))
  if (name === 'svg') return new Response('<svg onload="alert(1)"/>', as('image/svg+xml'))
  if (name === 'huge') return new Response('x', as('image/png', String(12 * 1024 * 1024 + 1)))
  return new Response('', { status: 404 })
}

test('a copy takes the pictures that can be had, and each persona keeps a post once', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const persona = await newPersona()
  const keep = (await prepareKeep(persona, post, fetch)) as Keep
  expect(keep).toMatchObject({ is: 'ready', pictures: 1, dropped: 3, transactions: 1 })
  expect(keep.balance).toBeGreaterThan(keep.cost ?? 0n)
  const { manifest } = decodePost(keep.blob)
  expect(manifest).toMatchObject({
    text: 'Hello\n\nCopied from @mira on Lens (https://hey.xyz/posts/a1)',
    createdAt: post.at,
    lens: 'a1',
  })

  orThrow(await inscribePost(persona, keep.blob, { ref: lensTopic(post.id) }))
  expect(await prepareKeep(persona, post, fetch)).toEqual({ is: 'already' })
  expect(await prepareKeep(await newPersona(), post, fetch)).toMatchObject({ is: 'ready' })
})

test('a copy that was cut off costs what is missing of it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const persona = await newPersona()
  // A PNG in form, of more than one part.
  const chunk = (type: string, length: number) =>
    Buffer.concat([Buffer.from(toBigEndian(length, 4)), Buffer.from(type), Buffer.alloc(length + 4, 7)])
  const png = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IDAT', 250_000),
    chunk('IEND', 0),
  ])
  const large: Fetch = async () => new Response(png, { headers: { 'content-type': 'image/png' } })
  const { blob, ...first } = (await prepareKeep(persona, post, large)) as Keep
  const pausing = new AbortController()
  await inscribePost(persona, blob, {
    ref: lensTopic(post.id),
    signal: pausing.signal,
    onStage: ({ done }) => done === 2 && pausing.abort(),
  })
  const rest = (await prepareKeep(persona, post, large)) as Keep
  expect(rest.transactions).toBe(first.transactions - 2)
  expect(rest.cost).toBeLessThan(first.cost ?? 0n)
})
