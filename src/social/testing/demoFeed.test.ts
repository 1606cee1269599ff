/*
 * Starts a local world with the `socialDemo` feature and reads it back through the app's own
 * functions for posts, profiles, media, editions, glisks and calls. The chain readers are handed
 * no world, so the RPC override in the settings store has to be set before the first read. The
 * moderation list and the calls file are fetched from the world directly.
 */
import 'fake-indexeddb/auto'

import { afterAll, expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { parseCallsFile } from '#social/calls/callsFile.ts'
import { listEditions } from '#social/editions/readEditions.ts'
import { loadProfile } from '#social/graph/profiles.ts'
import { downloadPost } from '#social/inscription/downloadPost.ts'
import { listAllPosts } from '#social/inscription/readPosts.ts'
import { resolvePost } from '#social/inscription/resolvePost.ts'
import { listGlisks } from '#social/market/readGlisks.ts'
import { mediaHeld, parseModerationFile } from '#social/moderation/hostedLists.ts'
import { createWorld } from '#world/world.ts'

test("the local world's first feed has names, texts, pictures that may be shown, and something to buy", async () => {
  const world = await createWorld({ with: ['socialDemo'] })
  afterAll(() => world.close())
  useSettingsStore.setState({ rpcOverrides: { monad: `${(await world.listen()).origin}/x/monad-1` } })
  const { items } = await listAllPosts(50)
  // Only inscriptions of kind 0 are resolved, so the count below is of these and not of everything
  // listed.
  const posts = await Promise.all(items.filter(({ inscription }) => inscription.kind === 0).map(resolvePost))
  expect(posts.length).toBeGreaterThanOrEqual(3)
  const answer = await (await world.fetch('/social-moderation.json')).json()
  const moderation = parseModerationFile(answer)
  for (const post of posts) {
    expect(post).toMatchObject({ text: expect.stringMatching(/./) })
    expect(mediaHeld(moderation, post.inscription.block, false)).toBe(false)
    expect((await loadProfile(post.author))?.name).toMatch(/^(Mira|Kenji|Sol)$/)
    const { media } = await downloadPost(post)
    // A PNG file begins with the byte 0x89 followed by the letters PNG, hence bytes 1 to 3.
    for (const { bytes } of media) expect(String.fromCharCode(...bytes.subarray(1, 4))).toBe('PNG')
  }
  expect(posts.flatMap(({ media }) => media).length).toBeGreaterThanOrEqual(2)

  // `toMatchObject` also compares the length of arrays: exactly one edition and, below, one glisk.
  expect(await listEditions(5)).toMatchObject({ items: [{ edition: { minted: 12 } }] })
  expect(await listGlisks(5)).toMatchObject([{ supply: 2 }])
  const calls = parseCallsFile(await (await world.fetch('/social-calls.json')).json())
  expect(calls?.calls.map(({ state }) => state)).toEqual(Array.from({ length: 5 }, () => 'priced'))
})
