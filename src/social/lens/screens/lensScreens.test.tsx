import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { pause } from '#lib/pause.ts'
import type { LensFeedPost } from '#social/lens/hosted/lensFeedFile.ts'
import { forgetLinksOf, linkOf, setLink } from '#social/lens/lensLinks.ts'
import { News } from '#social/screens/news/News.tsx'
import type { Section } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { createWorld } from '#world/world.ts'

import { LensCard } from './LensCard.tsx'
import { LensFeedCard } from './LensFeedCard.tsx'

const address = (digit: string) => `0x${digit.repeat(40)}` as const
beforeEach(() => localStorage.clear())

const post: LensFeedPost = {
  id: 'a1',
  slug: 'a1',
  at: 1_700_000_000,
  app: 'Orb',
  author: {
    address: address('a'),
    handle: 'mira',
    name: 'Mira',
    picture: 'https://api.grove.storage/face',
  },
  text: '<img src=x onerror=alert(1)>',
  images: ['https://api.grove.storage/1', 'https://api.grove.storage/2'],
  video: false,
  stats: { likes: 1499, comments: 2, reposts: 0 },
}

test('who wants no pictures loads none, not even a face, before asking for them', () => {
  useSocialStore.setState({ autoPictures: false })
  renderInSection(<LensFeedCard post={post} />)
  screen.getByText('<img src=x onerror=alert(1)>')
  expect(document.querySelector('img')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: /^Show 2 pictures/ }))
  expect(document.querySelectorAll('img')).toHaveLength(2)
})

test('without a Lens account, liking and answering lead to where one is linked', () => {
  const onOpenPersona = vi.fn<Section['onOpenPersona']>()
  renderInSection(<LensFeedCard post={post} />, { onOpenPersona })
  fireEvent.click(screen.getByRole('button', { name: /^Likes/ }))
  fireEvent.click(screen.getByRole('button', { name: /^Replies/ }))
  expect(onOpenPersona).toHaveBeenCalledTimes(2)
  expect(screen.queryByRole('textbox')).toBeNull()
})

test('before posts on Monad are open, nothing leads to writing one', async () => {
  const world = await createWorld({ with: ['feeds'] })
  vi.stubGlobal('fetch', world.fetch)
  renderInSection(
    <>
      <LensFeedCard post={post} />
      <News />
    </>,
  )
  await screen.findAllByRole('link', { name: /^Read at/ })
  const ways = () => screen.queryAllByRole('button', { name: /^(Keep|Discuss)/ })
  await waitFor(() => expect(ways()).toEqual([]))
  vi.unstubAllGlobals()
  world.close()
})

test('a link belongs to one persona on one network, and follows other tabs', () => {
  const link = { account: address('c'), handle: 'alice', name: null }
  setLink(address('A'), link)
  expect([linkOf(address('a')), linkOf(address('b'))]).toEqual([link, undefined])

  const stored = { [`lens-chain:${address('b')}`]: link, [`other:${address('a')}`]: link, junk: link }
  localStorage.setItem(socialKeys.lensLinks, JSON.stringify(stored))
  window.dispatchEvent(Object.assign(new Event('storage'), { key: socialKeys.lensLinks }))
  expect([linkOf(address('a')), linkOf(address('b'))]).toEqual([undefined, link])
})

test('a link is there again after a reload', async () => {
  const link = { account: address('c'), handle: 'alice', name: null }
  setLink(address('a'), link)
  vi.resetModules()
  const reloaded = await import('#social/lens/lensLinks.ts')
  expect(reloaded.linkOf(address('a'))).toEqual(link)
})

test('what a persona has for fees on Lens Chain stays in sight after its account is unlinked', async () => {
  const world = await createWorld({ with: ['lens'] })
  vi.stubGlobal('fetch', world.fetch)
  await world.fund('lens', address('d'), '0.5')
  setLink(address('d'), { account: address('c'), handle: 'alice', name: null })
  const revive = world.fault('lens', { status: 503, times: Infinity })
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { unmount } = renderInSection(<LensCard address={address('d')} onChanged={() => undefined} />)
  await vi.waitUntil(() => world.requests.length > 0)
  await pause(500)
  revive()
  // After an outage it appears by itself.
  await vi.waitFor(() => {
    vi.advanceTimersByTime(10_000)
    screen.getByRole('button', { name: 'Withdraw GHO' })
  })
  vi.useRealTimers()
  fireEvent.click(screen.getByRole('button', { name: 'Unlink' }))
  screen.getByText('0.5000 GHO on Lens Chain for fees')
  fireEvent.click(screen.getByRole('button', { name: 'Withdraw GHO' }))

  // The wallet doesn't read Lens Chain before money of its own is there.
  const own = { id: 'hd:w1:0', evmAddress: address('f'), cosmosAddresses: {} } as unknown as WalletAccount
  useWalletStore.setState({ accounts: [own] })
  const networks = () => enabledNetworks(useSettingsStore.getState()).map(({ name }) => name)
  expect(networks()).not.toContain('Lens Chain')
  const recipient = screen.getByLabelText('To which address on Lens Chain?')
  fireEvent.change(recipient, { target: { value: address('f') } })
  fireEvent.click(screen.getByRole('button', { name: 'Continue' }))
  await confirmReview('Withdraw everything')
  await waitFor(() => expect(networks()).toContain('Lens Chain'))
  unmount()

  const asked = world.requests.length
  await world.fund('lens', address('e'), '0.2')
  renderInSection(<LensCard address={address('e')} onChanged={() => undefined} />)
  expect(world.requests, 'of a persona that was never there').toHaveLength(asked)
  // Another device may have linked it, and its Lens account may no longer know it.
  fireEvent.change(screen.getByLabelText('Your handle on Lens'), { target: { value: 'alice' } })
  fireEvent.click(screen.getByRole('button', { name: 'Find it' }))
  await screen.findByText('0.2000 GHO on Lens Chain for fees')
  vi.unstubAllGlobals()
  world.close()
})

test('what the wallet itself has for fees on Lens Chain is among its money, from where it can be sent', async () => {
  const world = await createWorld({ with: ['lens'] })
  vi.stubGlobal('fetch', world.fetch)
  await useSettingsStore.getState().removeNetwork('custom-232')
  const names = () => enabledNetworks(useSettingsStore.getState()).map(({ name }) => name)
  expect(names()).not.toContain('Lens Chain')
  await world.fund('lens', address('9'), '0.5')
  setLink(address('9'), { account: address('c'), handle: 'alice', name: null })
  const writer = { accountId: 'hd:w1:0', persona: WALLET_PERSONA } as Section['writer']
  renderInSection(<LensCard address={address('9')} onChanged={() => undefined} />, { writer })
  await screen.findByText('0.5000 GHO on Lens Chain for fees')
  await waitFor(() => expect(names()).toContain('Lens Chain'))
  vi.unstubAllGlobals()
  world.close()
})

test('money for fees is asked for to the persona’s address, not to the Lens account’s', async () => {
  const world = await createWorld({ with: ['lens'] })
  vi.stubGlobal('fetch', world.fetch)
  setLink(address('7'), { account: address('c'), handle: 'alice', name: null })
  renderInSection(<LensCard address={address('7')} onChanged={() => undefined} />)
  await screen.findByText(/^Lens takes a fraction of a cent/)
  expect(screen.getByText(address('7'))).toBeTruthy()
  vi.unstubAllGlobals()
  world.close()
})

test('a link goes with the account whose persona it belongs to', () => {
  const link = { account: address('c'), handle: 'alice', name: null }
  setLink(address('a'), { ...link, accountId: 'hd:w1:0' })
  setLink(address('b'), { ...link, accountId: 'hd:w1:1' })
  forgetLinksOf('hd:w1:0')
  expect(linkOf(address('a'))).toBeUndefined()
  expect(Object.keys(JSON.parse(localStorage.getItem(socialKeys.lensLinks) ?? ''))).toEqual([
    `lens-chain:${address('b')}`,
  ])
})
