/*
 * Plays the market screens against a world with its own chain, from the pressed button to the
 * number of copies held afterwards. One world, one funded persona and one post with a market serve
 * all the tests, and what a test buys stays bought. The order therefore matters: the first test
 * buys one copy, the second expects to find it and adds another, the fourth looks for two, and the
 * last empties the pool, which nothing here fills again. Some purchases go through the sheet and
 * others straight through `buyGlisk`, so that a screen meets holdings it didn't bring about
 * itself.
 */
import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import { parseEther, zeroHash } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { postById } from '#social/inscription/readPosts.ts'
import { type Glisk, gliskCopiesHeld, gliskOf, quoteGliskBuy } from '#social/market/readGlisks.ts'
import { buyGlisk } from '#social/market/tradeGlisk.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { Section } from '#social/screens/useSection.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { callAs } from '#world/social/callAs.ts'
import { inscribeAs } from '#world/social/inscribeAs.ts'
import { GLISK_MARKET } from '#world/social/markets.ts'
import { INSCRIPTIONS } from '#world/social/setUp.ts'
import { type World, createWorld } from '#world/world.ts'

import { GliskBar } from './GliskBar.tsx'
import { GliskCopiesCard } from './GliskCopiesCard.tsx'
import { GliskTradeSheet } from './GliskTradeSheet.tsx'

const nothing = () => undefined
/**
 * Another address than the persona's, so buyer and author are different people. Its checksummed
 * form starts with 0xaAaA, which the test of the retracted post relies on.
 */
const AUTHOR: Hex = `0x${'a'.repeat(40)}`

let world: World
let section: Pick<Section, 'account' | 'writer'>
let glisk: Glisk
beforeAll(async () => {
  world = await createWorld({ with: ['socialMarkets'] })
  // Has to stand before `ignited`, which ends by reading the new market back through the app's own
  // reader.
  vi.stubGlobal('fetch', world.fetch)
  glisk = await ignited('Trade me', 0)

  const keyring = await fakeKeyring()
  const [account] = (await keyring.state()).accounts
  const persona = { keyring, accountId: account?.id ?? '', persona: 3 }
  const address = await personaAddress(persona)
  // The persona's address does the buying and holds the copies, so the money goes there and not to
  // the wallet account.
  await world.fund('monad', address, '100')
  section = { account: account as WalletAccount, writer: { ...persona, address } }
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

/**
 * Posts as AUTHOR and opens a market on the post. The contract knows the post by its root, the
 * app's readers by its id. The cast leaves out the answer for a post without a market, which can't
 * come right after `ignite`.
 */
async function ignited(text: string, preset: number): Promise<Glisk> {
  const engine = await world.evm('monad')
  const { id, root } = await inscribeAs(engine, AUTHOR, { text })
  await callAs(engine, AUTHOR, {
    to: GLISK_MARKET,
    source: 'social/GliskMarket',
    functionName: 'ignite',
    args: [root, 25, preset, zeroHash, 0],
    value: parseEther('1'),
  })
  return (await gliskOf(id)) as Glisk
}

test('a double press buys once, for the price on the button', async () => {
  const done = vi.fn<() => void>()
  renderInSection(<GliskTradeSheet side="buy" glisk={glisk} held={0} onClose={done} />, section)
  const button = await screen.findByRole('button', { name: /^Buy for [\d.]+ MON$/ })
  fireEvent.click(button)
  // Nothing is awaited between the two presses, so the second comes before anybody could have
  // answered the review that the first one opens.
  fireEvent.click(button)
  expect(screen.queryByText('Trading…'), 'the second half of an earlier double press').toBeNull()
  await confirmReview(/^Buy for/)
  // A press on the busy button must not start another purchase either. `done` called once and a
  // single copy held show together that none did.
  fireEvent.click(await screen.findByRole('button', { name: 'Trading…' }))
  await waitFor(() => expect(done).toHaveBeenCalledOnce(), { timeout: 60_000 })
  expect(await gliskCopiesHeld(section.writer.address as Hex, glisk.id)).toBe(1)
})

test('copies that can’t be read are not none: the post can still be bought, and they can be read again', async () => {
  const item = (await postById(glisk.id)) as InscribedPost
  // The market is read while calls still succeed. After that every `eth_call` fails until `mend`,
  // so it is the holdings that the bar can't learn.
  await gliskOf(glisk.id, true)
  const mend = world.fault('monad', { on: 'eth_call', status: 503, times: Infinity })
  renderInSection(<GliskBar item={item} mine={false} />, section)
  const again = await screen.findByRole('button', { name: 'Try again' })
  expect(screen.getByRole('button', { name: 'Buy' })).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'Sell' })).toBeNull()
  mend()
  fireEvent.click(again)
  await screen.findByRole('button', { name: 'Sell' })
  // The one copy is that of the first test.
  expect(screen.getByText(/you have 1/)).toBeTruthy()

  // Whoever gives up after an earlier try sees what that has bought after all.
  fireEvent.click(screen.getByRole('button', { name: 'Buy' }))
  const { writer } = section
  // Buys behind the back of the open sheet. Its Cancel has to make the bar read again: one copy
  // from before and this one make two.
  expect(await buyGlisk(writer, glisk.id, 1, await quoteGliskBuy(glisk.id, 1))).toMatchObject({ is: 'done' })
  fireEvent.click(await screen.findByRole('button', { name: 'Cancel' }))
  await screen.findByText(/you have 2/)
})

test('more than one purchase may carry is said before the button, not after it', async () => {
  const steep = await ignited('Dear', 2)
  renderInSection(<GliskTradeSheet side="buy" glisk={steep} held={0} onClose={nothing} />, section)
  const more = screen.getByRole('button', { name: 'One copy more' })
  // The sheet starts at one copy, so 24 presses ask for 25.
  for (let count = 1; count < 25; count++) fireEvent.click(more)
  const button = await screen.findByRole('button', { name: /^Buy for/ })
  expect(screen.getByText(/more than one market transaction may carry/)).toBeTruthy()
  expect(button).toMatchObject({ disabled: true })
})

test('copies of a post that its author has taken down can still be sold', async () => {
  const { writer } = section
  const address = writer.address as Hex
  const gone = await ignited('Soon gone', 0)
  expect(await buyGlisk(writer, gone.id, 2, await quoteGliskBuy(gone.id, 2))).toMatchObject({ is: 'done' })
  const { inscription } = (await postById(gone.id)) as InscribedPost
  await callAs(await world.evm('monad'), AUTHOR, {
    to: INSCRIPTIONS,
    source: 'social/Inscriptions',
    functionName: 'retract',
    args: [inscription.root],
  })

  renderInSection(<GliskCopiesCard address={address} onChanged={nothing} />, section)
  // The two copies of the shared post come from the first two tests.
  await screen.findByRole('button', { name: /^Trade me.*you have 2/ })
  // A retracted post has no text left to name its row, so the row goes by the author's address.
  const row = { name: /^0xaAaA.*you have 2/ }
  fireEvent.click(screen.getByRole('button', row))
  // From one copy to two, which is all that is held. Only then does the row disappear and the
  // chain answer 0.
  fireEvent.click(screen.getByRole('button', { name: 'One copy more' }))
  await confirmReview(/^Sell for [\d.]+ MON$/)
  await waitFor(() => expect(screen.queryByRole('button', row)).toBeNull(), { timeout: 60_000 })
  expect(await gliskCopiesHeld(address, gone.id)).toBe(0)
})

test('without a pool only ZELVAR can be had, which links wallet and persona', async () => {
  // Changes the shared world, so a test that needs the pool has to come before this one.
  await world.feature('socialMarkets').emptyPool()
  renderInSection(<GliskTradeSheet side="sell" glisk={glisk} held={1} onClose={nothing} />, section)
  await screen.findByRole('button', { name: 'Sell for ZELVAR' })
  expect(screen.getByRole('checkbox')).toMatchObject({ checked: true, disabled: true })
  expect(screen.getByText('links it to this persona for good')).toBeTruthy()
  // The sheet goes by `held`, which is 1 here, and not by what the persona really has on chain.
  expect(screen.getByRole('button', { name: 'One copy more' })).toMatchObject({ disabled: true })
})
