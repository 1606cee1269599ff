import 'fake-indexeddb/auto'

import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { listPostsBy } from '#social/inscription/readPosts.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { Section } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { Composer } from './Composer.tsx'

let world: World
let section: Pick<Section, 'writer'> & { writer: { address: Hex } }
beforeAll(async () => {
  world = await createWorld({ with: ['social'] })
  vi.stubGlobal('fetch', world.fetch)
  const persona = { keyring: await fakeKeyring(), accountId: 'hd:w1:0', persona: 5 }
  const address = await personaAddress(persona)
  await world.fund('monad', address, '100')
  section = { writer: { ...persona, address } }
  useSocialStore.setState({ acceptedPermanence: true })
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
const inscribe = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Inscribe' })

test('a post is on its way also for who leaves the composer and comes back, and is written once', async () => {
  const posted = vi.fn<() => void>()
  const { unmount } = renderInSection(<Composer onPosted={posted} />, section)
  fireEvent.change(field(), { target: { value: 'Once is enough' } })
  void world.mining('monad', false)
  await waitFor(() => expect(inscribe().disabled).toBe(false))
  fireEvent.click(inscribe())
  await waitFor(() =>
    expect(world.requests.some(({ calls }) => calls.includes('eth_sendRawTransaction'))).toBe(true),
  )
  unmount()

  renderInSection(<Composer onPosted={posted} />, section)
  expect(screen.queryByRole('button', { name: 'Inscribe' })).toBeNull()
  expect(field()).toMatchObject({ value: 'Once is enough', disabled: true })
  await act(() => world.mining('monad', true))
  await waitFor(() => expect(field()).toMatchObject({ value: '', disabled: false }), { timeout: 60_000 })
  expect(posted).toHaveBeenCalledOnce()
  expect((await listPostsBy(section.writer.address, 10)).items).toHaveLength(1)
})
