/*
 * Renders the skin, layout and companion components against the real settings store and checks
 * what reaches the document: inline colours, data attributes and elements. The first import puts
 * an in-memory IndexedDB in place before the app's modules load. The tests share the store and the
 * root element, so settings are reset before each one, while attributes on the root last until a
 * component removes them.
 */
import 'fake-indexeddb/auto'
import { act, cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { layoutPresetById } from '#app/settings/core/layouts.ts'
import { DEFAULT_SKIN_CHOICE, type SkinChoice } from '#app/settings/core/skinChoice.ts'
import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { saveSkinImage } from '#app/ui/scene/skinImage.ts'

import { useLayoutAttributes } from './layoutAttributes.ts'
import { PageLook } from './PageLook.tsx'
import { SkinBuddy } from './SkinBuddy.tsx'

const page = document.documentElement
const accent = () => page.style.getPropertyValue('--color-zelvar-accent')
/**
 * Fields left out take their defaults, not those of the skin worn before. act lets the effects run
 * before the next line reads the page.
 */
const wear = (skin: Partial<SkinChoice>) =>
  act(() => useSettingsStore.setState({ skin: { ...DEFAULT_SKIN_CHOICE, ...skin } }))

beforeEach(() => {
  useSettingsStore.setState(DEFAULT_SETTINGS)
  // An upright window, because SkinBuddy draws nothing in landscape.
  Object.assign(window, { innerWidth: 390, innerHeight: 844 })
})
afterEach(() => {
  cleanup()
  // The last test turns fake timers on; restoring them here also covers a failure halfway through.
  vi.useRealTimers()
})

test('the page wears the skin, and without one the colours of the home network', async () => {
  render(<PageLook />)
  act(() => useSettingsStore.setState({ settlementChain: 'solana' }))
  expect([accent(), page.style.backgroundColor]).toEqual(['#9945ff', '#0a0812'])
  wear({ id: 'graphite' })
  expect([accent(), page.dataset['skinSurface'], page.dataset['skinUi']]).toEqual(['#6f7480', 'ink', 'white'])
  // PageLook doesn't set skinWall itself; it turns up only after the lazy scene has loaded, hence
  // the wait.
  await waitFor(() => expect(page.dataset['skinWall']).toBe('1'))
  wear({ id: 'mode' })
  // The chain is still solana, so its accent returns once the skin brings no palette.
  expect(accent()).toBe('#9945ff')
  expect(['skinSurface', 'skinUi', 'skinWall'].filter((name) => name in page.dataset)).toEqual([])
})

test('a picture of one’s own lies under the darkness that was chosen, and one that doesn’t load goes', async () => {
  await saveSkinImage('data:image/webp;base64,AAAA')
  const { container } = render(<PageLook />)
  wear({ id: 'custom', custom: { ...DEFAULT_SKIN_CHOICE.custom, dim: 90, blur: 6 } })
  const picture = await waitFor(() => container.querySelector('img') ?? Promise.reject(new Error('none')))
  expect(picture.src).toBe('data:image/webp;base64,AAAA')
  // The chosen dim of 90 comes out as an opacity of 0.9 on the element after the picture.
  expect(picture.nextElementSibling?.getAttribute('style')).toContain('opacity: 0.9')
  act(() => void picture.dispatchEvent(new Event('error')))
  expect(container.querySelector('img')).toBeNull()
  expect(page.dataset['skinWall']).toBeUndefined()
})

test('the layout is told to the page while the main view is there', () => {
  function Main() {
    return <p>{useLayoutAttributes().home}</p>
  }
  const custom = useSettingsStore.getState().layout.custom
  act(() => useSettingsStore.setState({ layout: { id: 'compact', custom } }))
  const { unmount } = render(
    <>
      <PageLook />
      <Main />
    </>,
  )
  expect(page.dataset).toMatchObject({ layout: 'compact', density: 'compact', homeView: 'full' })
  expect(page.style.getPropertyValue('--text-scale')).toBe(
    String(layoutPresetById('compact')?.spec.textScale),
  )
  act(() => useSettingsStore.setState({ layout: { id: 'classic', custom } }))
  expect([page.dataset['density'], page.dataset['textScale']]).toEqual([undefined, undefined])
  unmount()
  expect(page.dataset['layout']).toBeUndefined()
})

test('a companion says its four things in turn and falls silent', async () => {
  render(<SkinBuddy />)
  expect(document.querySelector('button')).toBeNull()
  wear({ id: 'octomon' })
  const pet = await screen.findByRole('button', { name: 'Pet octomon' })
  // Fake timers start only now, because findByRole above polls with real ones.
  vi.useFakeTimers()
  // The fifth entry repeats the first: after four quips the round starts again.
  const said = ['8 arms, 8 bags', 'blorp', 'who needs a hand?', 'hold on tight', '8 arms, 8 bags'].map(
    (quip) => {
      act(() => pet.click())
      return screen.getByRole('status').textContent === quip
    },
  )
  expect(said).toEqual([true, true, true, true, true])
  act(() => void vi.advanceTimersByTime(1800))
  expect(screen.getByRole('status').textContent).toBe('')
  wear({ id: 'octomon', buddyOn: false })
  expect(screen.queryByRole('status')).toBeNull()
})
