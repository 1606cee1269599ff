import { screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { createWorld } from '#world/world.ts'

import { Following } from './Feed.tsx'

test('where posts aren’t open yet, nobody is told to follow somebody on one', async () => {
  const world = await createWorld()
  const isPublished = (url: string) => url.endsWith('.json')
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
    isPublished(url) ? new Response(null, { status: 404 }) : world.fetch(url, init),
  )
  onTestFinished(() => {
    vi.unstubAllGlobals()
    world.close()
  })
  useSocialStore.setState({ sharedState: 'ready' })
  renderInSection(<Following />)
  await screen.findByText('Posts on Monad aren’t open yet.', undefined, { timeout: 20_000 })
  expect(screen.queryByText(/You don’t follow anyone yet/)).toBeNull()
})
