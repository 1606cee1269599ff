import { fireEvent, screen, waitFor, within } from '@testing-library/react'
import type { Hex } from 'viem'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'

import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { inscribeAs } from '#world/social/inscribeAs.ts'
import { type World, createWorld } from '#world/world.ts'

import { Following, ForYou } from './Feed.tsx'

const addressOf = (digit: string): Hex => `0x${digit.repeat(40)}`
const [ann, bob, eve] = [addressOf('a'), addressOf('b'), addressOf('e')]

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['social', 'socialMarkets'] })
  vi.stubGlobal('fetch', world.fetch)
  const engine = await world.evm('monad')
  const first = await inscribeAs(engine, ann, { text: 'The first post' })
  await inscribeAs(engine, eve, { text: '<img src=x onerror=alert(1)> \u202eevil' })
  await inscribeAs(engine, eve, { text: 'x'.repeat(20_001) })
  await inscribeAs(engine, bob, { text: 'Bob was here' })
  for (let n = 0; n < 60; n++) await inscribeAs(engine, eve, { text: `Junk ${n}`, kind: 1, ref: first.id })
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})
beforeEach(() => useSocialStore.setState({ blocked: [], following: [], hidden: [], sharedState: 'ready' }))

const posts = () => screen.queryAllByRole('article').map((post) => post.querySelector('p')?.textContent)
const older = () => screen.findByRole('button', { name: 'Older posts' })

test('what else the feed can show is there during an outage, and says so', async () => {
  const revive = world.fault('monad', { status: 503, times: 999 })
  renderInSection(<ForYou />)
  fireEvent.click(await screen.findByRole('button', { name: 'Editions' }, { timeout: 20_000 }))
  await screen.findByText(/^The editions can’t be read/, undefined, { timeout: 20_000 })
  revive()
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  expect(await screen.findByText('No editions yet')).toBeTruthy()
})

test('the feed reads past sixty replies, and a hostile post harms only itself', async () => {
  renderInSection(<ForYou />)
  const goOn = await older()
  expect(screen.queryByText('No posts yet')).toBeNull()
  fireEvent.click(goOn)
  await screen.findByText('The first post')
  await waitFor(() =>
    expect(posts()).toEqual([
      'Bob was here',
      'This post can’t be read: Not a readable post: text',
      '<img src=x onerror=alert(1)> evil',
      'The first post',
    ]),
  )
  expect(document.querySelector('img')).toBeNull()

  const bobs = screen.getAllByRole('article')[0] as HTMLElement
  fireEvent.click(within(bobs).getByRole('button', { name: 'Options' }))
  fireEvent.click(screen.getByRole('menuitem', { name: 'Block' }))
  expect(posts()).toHaveLength(3)
})

test('a text that a node didn’t give is asked for again, without a reload', async () => {
  const mend = world.fault('monad', { on: 'eth_getLogs', status: 503, times: 999 })
  await inscribeAs(await world.evm('monad'), bob, { text: 'Late but here' })
  renderInSection(<ForYou />)
  await screen.findByText(/the network did not return it/)
  mend()
  await screen.findByText('Late but here')
  expect(screen.queryByText(/the network did not return it/)).toBeNull()
})

test('who follows somebody sees only their posts, and whoever follows nobody learns how', async () => {
  useSocialStore.setState({ following: [ann] })
  const { unmount } = renderInSection(<Following />)
  fireEvent.click(await older())
  await screen.findByText('The first post')
  expect(posts()).toHaveLength(1)
  unmount()

  useSocialStore.setState({ following: [] })
  renderInSection(<Following />)
  await screen.findByText(/You don’t follow anyone yet/)
  expect(screen.queryByText('Nothing new from the people you follow.')).toBeNull()
})

test('a silent network is said, and asked again', async () => {
  const revive = world.fault('monad', { status: 503, times: 999 })
  renderInSection(<ForYou />)
  await screen.findByText(/^Monad doesn’t answer/)
  const again = await screen.findByRole('button', { name: 'Try again' })
  revive()
  fireEvent.click(again)
  await older()
  expect(screen.queryByRole('alert')).toBeNull()
})
