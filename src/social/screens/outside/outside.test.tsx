/*
 * Tests the cards, the bar and the composer for outside networks against a simulated world of
 * feeds. The first tests draw a card or the bar from fixed data. The later ones link networks
 * through `writingTo`, send from the composer and compare what each simulated timeline received,
 * with faults set to make an answer fail, get lost or never come. The stores live at module level
 * and outlast a rendered screen, so the cleanup after each test is part of what keeps them
 * independent.
 */
import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { useFeedRecipeStore } from '#social/sources/recipes/useFeedRecipeStore.ts'
import type { SourcePost } from '#social/sources/SourcePost.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { FAULTS } from '#world/faults.ts'

import { SourceComposer } from './SourceComposer.tsx'
import { SourcePostCard } from './SourcePostCard.tsx'
import { SourcesBar } from './SourcesBar.tsx'

/**
 * The plainest card: without stats and video, its only link is the one at the end that leads to
 * the network. Tests spread it and change just what they are about.
 */
const POST: SourcePost = {
  source: 'bluesky',
  id: '1',
  key: 'bluesky:1',
  at: 1,
  author: { id: 'did', handle: '@mira', name: 'Mira', picture: 'https://cdn.bsky.app/me' },
  text: 'Hi',
  images: ['https://cdn.bsky.app/a'],
  video: false,
  link: 'https://bsky.app/1',
  stats: null,
  repostBy: null,
  trustedMedia: true,
}
/** Without the place where the local world has all outside pictures. */
const loaded = () =>
  [...document.querySelectorAll('img')].map(({ src }) => src.replace(/^.*\/x\/media\//, 'https://'))

// Set anew each time, since the test of pictures switches it off along the way.
beforeEach(() => useSocialStore.setState({ autoPictures: true }))
afterEach(async () => {
  useSettingsStore.setState({ privacyMode: false })
  // Runs what the stores registered for a removed wallet. In useCrosspost that empties the text
  // and the attempts, which would otherwise reach the next test. It comes before the stubs and
  // localStorage are cleared.
  await sessionHooks.wipe.run(1000)
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('pictures load by themselves only from the network’s own hosts, and if the person wants that', () => {
  const own = renderInSection(<SourcePostCard post={POST} />)
  expect(loaded()).toEqual(['https://cdn.bsky.app/me', 'https://cdn.bsky.app/a'])
  own.unmount()

  // trustedMedia concerns the pictures of the post, not the avatar: the author's picture still
  // loads, while the foreign one waits for a click.
  const foreign = { ...POST, images: ['https://tracker.example/pixel'], trustedMedia: false }
  const { unmount } = renderInSection(<SourcePostCard post={foreign} />)
  expect(loaded()).toEqual(['https://cdn.bsky.app/me'])
  fireEvent.click(screen.getByRole('button', { name: /^Show picture/ }))
  expect(loaded()).toContain('https://tracker.example/pixel')
  unmount()

  useSocialStore.setState({ autoPictures: false })
  const asked = renderInSection(<SourcePostCard post={POST} />)
  expect(loaded()).toEqual([])
  asked.unmount()

  // Automatic pictures are on again here, so what holds the picture back is privacy mode alone. It
  // also takes away the button, so there is no way to load it by hand.
  useSocialStore.setState({ autoPictures: true })
  useSettingsStore.setState({ privacyMode: true })
  renderInSection(<SourcePostCard post={foreign} />)
  screen.getByText('Privacy mode loads no pictures.')
  expect(screen.queryByRole('button', { name: /^Show picture/ })).toBeNull()
})

test('links in a text lead on, and none of them pretends', () => {
  // Three cases in one text: a full stop right after an address, which must not become part of it;
  // an address that shows one host before the @ but leads to another, which must stay plain text;
  // and markup, of which only the address inside becomes a link.
  const text =
    'See https://a.example/x?y=0x754704Bc059F8C67012fEd69BC8A327a5aafb603. Not https://x.com@evil.example/ <a href="https://b.example">'
  renderInSection(<SourcePostCard post={{ ...POST, text, images: [] }} />)
  const links = screen
    .getAllByRole('link')
    .map((link) => [link.getAttribute('href'), link.getAttribute('rel')])
  // The last entry isn't from the text: it is the card's own link to the network. Comparing the
  // whole list also proves that the address with the @ gave no link.
  expect(links).toEqual([
    ['https://a.example/x?y=0x754704Bc059F8C67012fEd69BC8A327a5aafb603', 'noopener noreferrer nofollow'],
    ['https://b.example', 'noopener noreferrer nofollow'],
    ['https://bsky.app/1', 'noopener noreferrer nofollow'],
  ])
})

test('rules that a stranger named don’t speak for the wallet', () => {
  // Set straight into the store, without linking. The bar draws the rules button only if there is
  // at least one account.
  useSourcesStore.setState({
    accounts: [{ source: 'farcaster', label: '@alice', info: {}, secret: {} }],
    ready: true,
  })
  useFeedRecipeStore.getState().set({ name: 'Unlock your wallet' })
  renderInSection(<SourcesBar />)
  // Checks the text of the whole button, because the point is the order: our word first, then the
  // stranger's name.
  expect(screen.getByText(/Unlock your wallet/).closest('button')?.textContent).toBe(
    'Rules: Unlock your wallet',
  )
})

/**
 * Links the given networks in a fresh world and draws the composer. The fetch stub has to come
 * first, as loading and linking may already use it.
 */
async function writingTo(...networks: ('bluesky' | 'mastodon')[]) {
  const feeds = await feedWorld()
  vi.stubGlobal('fetch', feeds.world.fetch)
  await useSourcesStore.getState().load()
  for (const one of networks) await useSourcesStore.getState().link(one, feeds.logins[one])
  renderInSection(<SourceComposer />)
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  const write = (value: string) => fireEvent.change(field, { target: { value } })
  const send = () => fireEvent.click(screen.getByRole('button', { name: 'Post' }))
  return { ...feeds, field, write, send }
}

test('a retry leaves out whoever has the text, and a changed text goes to all', async () => {
  const { world, timelines, field, write, send } = await writingTo('bluesky', 'mastodon')
  // Mastodon turns the post down with a clear refusal, so its fate is "failed" and not "unsure",
  // and it may simply be tried again.
  world.fault('mastodon', { ...FAULTS.tooManyRequests, on: 'statuses' })
  write(' Hello ')
  send()
  // A second click while the first is under way. `post` sets `posting` before it first waits, so
  // another call returns at once and Bluesky gets the text once.
  send()
  await screen.findByText(/^Not posted to Mastodon/)
  // Now only Mastodon lacks the text. With both fates "posted" the attempt is done, and the field
  // is emptied.
  send()
  await waitFor(() => expect(field.value).toBe(''))
  // The same words without the spaces have the same textId, but the finished attempt is no longer
  // kept. So this is a new post and goes to both, which makes two on each.
  write('Hello')
  send()
  await waitFor(() => expect(field.value).toBe(''))
  expect(timelines.bluesky.posted()).toEqual(['Hello', 'Hello'])
  expect(timelines.mastodon.posted()).toEqual(['Hello', 'Hello'])
})

test('a lost answer is no failure: the post is looked for, and repeated only by hand', async () => {
  const { world, timelines, field, write, send } = await writingTo('bluesky', 'mastodon')
  // Mastodon takes the post but its answer is lost. The timeline fails as well, so the look that
  // follows can't settle the matter yet.
  world.fault('mastodon', { on: 'statuses', acceptThenDrop: true })
  const revive = world.fault('mastodon', { on: 'timelines', status: 503, times: 99 })
  write('Hello')
  send()
  await screen.findByText(/^It may be on Mastodon already/)
  // Nobody is left to send to: Bluesky has the text and Mastodon may have it.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Post' }).disabled).toBe(true)
  revive()
  // Waits until the failed reading is over, so that the next refresh is a new one. That one finds
  // the post in the timeline, which turns "unsure" into "posted" and empties the field.
  await waitFor(() => expect(useSourcesStore.getState().status.mastodon?.state).toBe('error'))
  await useSourcesStore.getState().refresh('mastodon', true)
  await waitFor(() => expect(field.value).toBe(''))
  expect(timelines.mastodon.posted()).toEqual(['Hello'])
})

test('a reload in the middle keeps the words, and who has them already', async () => {
  const { world, timelines, write, send } = await writingTo('bluesky', 'mastodon')
  write('Hello')
  await waitFor(() => expect(sessionStorage.getItem(socialKeys.sourcesDraft)).toBeTruthy())
  // The draft is stored sealed and an attempt holds only the hash of its text, so the words must
  // not appear in either storage.
  expect(JSON.stringify([{ ...sessionStorage }, { ...localStorage }])).not.toContain('Hello')
  // Mastodon never answers, so `post` stays waiting, as it would when a page is closed in the
  // middle.
  world.fault('mastodon', { on: 'statuses', silent: true })
  send()
  await waitFor(() => expect(timelines.bluesky.posted()).toEqual(['Hello']))

  // Stands for the reload: the import that follows evaluates the modules anew, so the store can
  // only know what the storages hold.
  vi.resetModules()
  const { fatesOf, useCrosspost } = await import('./useCrosspost.ts')
  await waitFor(() => expect(useCrosspost.getState().text).toBe('Hello'))
  // Mastodon is "unsure" although no answer came, because that fate is written down before the
  // request goes out.
  await waitFor(() =>
    expect(fatesOf(useCrosspost.getState())).toEqual({
      bluesky: { is: 'posted' },
      mastodon: { is: 'unsure' },
    }),
  )
})
