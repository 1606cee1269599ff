/*
 * Runs the composer in a simulated world and checks that a post is written once, and that its
 * words or its upload survive, when the composer goes away or the session locks halfway. A typical
 * test fills in the composer, holds up or refuses the network at a chosen moment, unmounts, mostly
 * runs the lock hooks too, and then renders a second composer to see what it finds. The world is
 * shared by all tests. The first and the last also share the writer in `section`, while the others
 * take their own from `newWriter`.
 */
import 'fake-indexeddb/auto'

import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { parseEther } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { CHUNK_SIZE } from '#social/inscription/chunks.ts'
import { downloadPost } from '#social/inscription/downloadPost.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { listPostsBy } from '#social/inscription/readPosts.ts'
import { noteMissedCopy, setLink } from '#social/lens/lensLinks.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { Section } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { Composer } from './Composer.tsx'

/**
 * The writer's address may be missing in `Section`. The type here says that it is there, so the
 * tests can use it unchecked.
 */
let world: World
let section: Pick<Section, 'writer'> & { writer: { address: Hex } }
beforeAll(async () => {
  world = await createWorld({ with: ['social', 'lens'] })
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
const onLens = () => screen.getByRole<HTMLInputElement>('checkbox', { name: /as @alice/ })
const inscribe = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Inscribe' })

/** A persona of another account, with a MON to write with. */
async function newWriter(persona: number): Promise<typeof section.writer> {
  // Unfinished posts are listed by `accountId`. What a test leaves half done under this account is
  // therefore not offered to the shared writer, who has `hd:w1:0`.
  const keys = { ...section.writer, accountId: 'hd:w1:1', persona }
  const address = await personaAddress(keys)
  await world.fund('monad', address, '1')
  return { ...keys, address }
}

async function inscribeSong(words: string, sound = new Uint8Array(9)): Promise<void> {
  fireEvent.change(field(), { target: { value: words } })
  const picker = document.querySelector('input[type=file]') as HTMLInputElement
  fireEvent.change(picker, { target: { files: [new File([sound], 'a.mp3', { type: 'audio/mpeg' })] } })
  // A click on a disabled button does nothing, so this waits until the composer is ready to send
  // the words and the file.
  await waitFor(() => expect(inscribe().disabled).toBe(false))
  fireEvent.click(inscribe())
  await confirmReview('Inscribe for good')
}

test('a post is on its way also for who leaves the composer and comes back, and is written once', async () => {
  const posted = vi.fn<() => void>()
  const { unmount } = renderInSection(<Composer onPosted={posted} />, section)
  fireEvent.change(field(), { target: { value: 'Once is enough' } })
  // With mining off the transaction can be sent but doesn't land, which holds the post between the
  // two for as long as the test needs.
  void world.mining('monad', false)
  await waitFor(() => expect(inscribe().disabled).toBe(false))
  fireEvent.click(inscribe())
  // Leaving earlier would test another case: the post has to have reached the network before the
  // composer goes away.
  await waitFor(() =>
    expect(world.requests.some(({ calls }) => calls.includes('eth_sendRawTransaction'))).toBe(true),
  )
  unmount()

  renderInSection(<Composer onPosted={posted} />, section)
  // The second composer finds the send in `underway` by its place and follows it from its first
  // effect, so it neither offers the button nor lets the words be changed.
  expect(screen.queryByRole('button', { name: 'Inscribe' })).toBeNull()
  expect(field()).toMatchObject({ value: 'Once is enough', disabled: true })
  await act(() => world.mining('monad', true))
  await waitFor(() => expect(field()).toMatchObject({ value: '', disabled: false }), { timeout: 60_000 })
  // Both composers got the same spy, so one call also shows that the unmounted one didn't report
  // the end a second time.
  expect(posted).toHaveBeenCalledOnce()
  expect((await listPostsBy(section.writer.address, 10)).items).toHaveLength(1)
})

test('words that land after a lock, and are sent again by whoever finds them in the composer, are written once', async () => {
  const writer = await newWriter(8)
  const written = async () => (await listPostsBy(writer.address, 10)).items.length
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  fireEvent.change(field(), { target: { value: 'Locked too soon' } })
  await waitFor(() => expect(inscribe().disabled).toBe(false))
  await world.mining('monad', false)
  fireEvent.click(inscribe())
  await screen.findByText('On its way…')
  unmount()
  // This runs the lock hooks. The one in `usePublish` pauses the send, moves it to `cutOff` and
  // empties `underway`, so the next composer has nothing to take over and shows the kept words as
  // a plain draft.
  await sessionHooks.lock.run(0)
  const again = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  await waitFor(() => expect(field().value).toBe('Locked too soon'))
  await world.mining('monad', true)
  await waitFor(async () => expect(await written()).toBe(1))
  // `settle` drops the stored draft when the first try has landed. Waiting for that puts the next
  // click after the end of the first try, while the field still shows the words.
  await waitFor(() => expect(sessionStorage.getItem(socialKeys.drafts)).toBeNull())
  // A cut-off send leaves its resume entry in place. The same words then get the same time and so
  // the same bytes, which lets this try end as `already` instead of writing a second post.
  fireEvent.click(inscribe())
  await waitFor(() => expect(field().value).toBe(''))
  expect(await written()).toBe(1)
  again.unmount()
})

test('a lock before anything of a post is sent leaves its words', async () => {
  // What was begun may still be sent here, where no key ring is locked.
  const writer = await newWriter(6)
  // Each read of a contract now takes three seconds, which keeps the post in its preparing stage
  // until the lock has come.
  const mend = world.fault('monad', { on: 'eth_call', delayMs: 3000, times: Infinity })
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  await inscribeSong('Words to a song')
  await screen.findByText(/^Preparing/)
  unmount()
  await sessionHooks.lock.run(0)
  const again = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  // `forgetText` runs only once there is the hash of a transaction. None was sent before the lock,
  // so the words are still in the draft.
  await waitFor(() => expect(field().value).toBe('Words to a song'))
  mend()
  fireEvent.change(field(), { target: { value: '' } })
  again.unmount()
})

test('the words of a post with a file that the network refuses outlive a lock', async () => {
  const writer = await newWriter(7)
  const refuse = { code: -32000, message: 'transaction underpriced' }
  const mend = world.fault('monad', { on: 'eth_sendRawTransaction', refuse, times: Infinity })
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  await inscribeSong('Refused words')
  await screen.findByText(/^The network fee went up/, undefined, { timeout: 30_000 })
  mend()
  unmount()
  await sessionHooks.lock.run(0)
  const again = renderInSection(<Composer onPosted={() => undefined} />, { writer })
  // The words of a post with media may be dropped as soon as a hash is known. A refused send ends
  // as `unsent`, and `settle` then puts them back with `keepTextAgain`.
  await waitFor(() => expect(field().value).toBe('Refused words'))
  fireEvent.change(field(), { target: { value: '' } })
  again.unmount()
})

const PARTS = 6

test('an upload that a lock cuts off is offered after the unlock, and only what is missing is paid for', async () => {
  const { address } = section.writer
  const engine = await world.evm('monad')
  // The shared writer has posted before, so the test compares this count with the one from the
  // start instead of expecting a fixed number.
  const sent = async () => Number(await engine.ask('eth_getTransactionCount', [address, 'latest']))
  const sentBefore = await sent()
  setLink(address, { account: address, handle: 'alice', name: null })
  // The first part has the words.
  const sound = new Uint8Array(CHUNK_SIZE * (PARTS - 1)).fill(7)
  const { unmount } = renderInSection(<Composer onPosted={() => undefined} />, section)
  fireEvent.click(onLens())
  await inscribeSong('A long song', sound)
  await screen.findByText(`Writing ${PARTS - 2} of ${PARTS}`, undefined, { timeout: 60_000 })
  // The next part is long in coming, and the person is back before it is there.
  void world.mining('monad', false)
  unmount()
  await sessionHooks.lock.run(0)
  // Without this entry `encodeDraft` can't look up the time of the first try. Finishing has to
  // work from the stored bytes that `encodedBefore` reads.
  localStorage.removeItem(socialKeys.resume)

  const posted = vi.fn<() => void>()
  renderInSection(<Composer onPosted={posted} />, section)
  await screen.findByText('A long song', undefined, { timeout: 10_000 })
  await act(() => world.mining('monad', true))
  const rest = await screen.findByText(/parts are on chain and paid for\. The rest costs about \S+ MON/)
  // Enough for that, and far too little for the whole.
  const wei = parseEther(/([\d.]+) MON/.exec(rest.textContent)?.[1] ?? '')
  // One and a half times the shown rest: if the screen says 0.02 MON, the persona gets 0.03.
  // Multiplying before dividing keeps the whole number exact to less than one wei.
  await engine.ask('anvil_setBalance', [address, `0x${((wei * 3n) / 2n).toString(16)}`])
  // The words of a post with media leave the draft once a transaction has a hash, so they show up
  // in the offer and not in the field.
  expect(field().value).toBe('')
  expect(screen.getAllByRole('checkbox').map((box) => (box as HTMLInputElement).checked)).toEqual([
    false,
    true,
  ])
  fireEvent.click(screen.getByRole('button', { name: 'Finish it' }))
  await confirmReview('Inscribe for good')
  await waitFor(() => expect(posted).toHaveBeenCalledOnce(), { timeout: 60_000 })
  await waitFor(() => expect(screen.queryByText('A long song')).toBeNull())
  // Nobody there lets this persona in, which shows that it was tried.
  await screen.findByText(/^Not on Lens yet: “A long song”/)
  const doubt = { postId: (await listPostsBy(address, 1)).items[0]?.id as Hex, excerpt: 'A long song' }
  act(() => noteMissedCopy(address, { ...doubt, sure: false }))
  // A second try that surely failed says nothing of the first.
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  // The pattern leaves out the first letter so that it matches both “Not on Lens yet” and “Perhaps
  // not on Lens”: neither may show while the new try runs.
  expect(screen.queryByText(/ot on Lens/)).toBeNull()
  await screen.findByText(/^Perhaps not on Lens: “A long song”/)

  // Six parts and the one transaction that comes on top of them make 7 over both tries. A part
  // that was paid for twice would make it 8.
  expect((await sent()) - sentBefore).toBe(PARTS + 1)
  const post = (await listPostsBy(address, 1)).items[0] as InscribedPost
  const { manifest, media } = await downloadPost(post)
  expect(manifest.text).toBe('A long song')
  expect(equalBytes(media[0]?.bytes as Uint8Array, sound)).toBe(true)
})
