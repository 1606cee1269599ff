/*
 * Drives the call sheet with a persona that starts without money, against a simulated world whose
 * fetch replaces the global one. The first confirmation fails for lack of funds and leads to the
 * persona, the sheet is unmounted, and the funded persona then sends the same words from a fresh
 * sheet. What passes between the mounts is the draft text kept outside the component, so the order
 * of unmounting, funding and mounting again is the point of the test.
 */
import 'fake-indexeddb/auto'

import { fireEvent, screen, waitFor } from '@testing-library/react'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { Section } from '#social/screens/useSection.ts'
import { renderInSection } from '#social/testing/renderInSection.tsx'
import { type World, createWorld } from '#world/world.ts'

import { MakeCallSheet } from './MakeCallSheet.tsx'

// Any contract will do for a token.
const token = INSCRIPTION_ADDRESS

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['social'] })
  vi.stubGlobal('fetch', world.fetch)
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

test('the words of a call survive the way to the persona’s money', async () => {
  const persona = { keyring: await fakeKeyring(), accountId: 'hd:w1:0', persona: 7 }
  const writer = { ...persona, address: await personaAddress(persona) }
  const onOpenPersona = vi.fn<Section['onOpenPersona']>()
  const onDone = vi.fn<() => void>()
  // Each call mounts a new sheet, so words found in a later one can't come from the component's
  // own state.
  const sheet = () =>
    renderInSection(<MakeCallSheet onClose={() => undefined} onDone={onDone} />, { writer, onOpenPersona })
  const fields = () => screen.getAllByRole<HTMLInputElement>('textbox').map(({ value }) => value)

  const { unmount } = sheet()
  // Fields are matched by their order on the sheet: the token is at 0 and the note at 1.
  screen
    .getAllByRole('textbox')
    .forEach((field, at) => fireEvent.change(field, { target: { value: [token, 'It will rise'][at] } }))
  await confirmReview('Make the call')
  await waitFor(() => expect(onOpenPersona).toHaveBeenCalledOnce(), { timeout: 10_000 })
  unmount()

  await world.fund('monad', writer.address, '5')
  const { unmount: leave } = sheet()
  expect(fields()).toEqual([token, 'It will rise'])
  await confirmReview('Make the call')
  await waitFor(() => expect(onDone).toHaveBeenCalledOnce(), { timeout: 20_000 })
  leave()
  sheet()
  // Success empties both drafts, so the next sheet starts blank.
  expect(fields()).toEqual(['', ''])
})
