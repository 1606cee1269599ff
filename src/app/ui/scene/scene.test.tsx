/*
 * Tests the limits for a picked picture and the two hooks that write to a layer directly. What the
 * browser would answer is replaced: image decoding, the wish for less motion and the clock. The
 * hooks get a bare `div` that isn't in the page, since a ref to an element is all they ask for.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'

import { fittedSize, prepareSkinImage } from './prepareSkinImage.ts'
import { useParallax } from './useParallax.ts'
import { useStillness } from './useStillness.ts'

// A stubbed `matchMedia` or `createImageBitmap` would otherwise reach the next test.
afterEach(() => vi.unstubAllGlobals())

// The third case has its longer side exactly at the limit and stays as it is; the last would lose
// its height to rounding without the minimum of one pixel.
test.each([
  [4000, 3000, 1600, 1200],
  [1, 1, 1, 1],
  [900, 1600, 900, 1600],
  [50_000, 4, 1600, 1],
])('a picture of %i × %i is kept as %i × %i', (width, height, keptWidth, keptHeight) => {
  expect(fittedSize(width, height)).toEqual({ width: keptWidth, height: keptHeight })
})

const MIB = 1024 * 1024
// The first three are refused before decoding. The last has exactly the permitted size, so it
// passes that check and fails at the stubbed decoder.
test.each([
  ['a drawing with code in it', 'image/svg+xml', 10, 'Pick a JPG, PNG, WebP or GIF image.'],
  ['a text', 'text/plain', 10, 'Pick a JPG, PNG, WebP or GIF image.'],
  ['a byte too much', 'image/png', 30 * MIB + 1, 'That image is over 30 MB. Pick a smaller one.'],
  ['a broken picture', 'image/png', 30 * MIB, "That image couldn't be read. Try a JPG or PNG."],
])('%s is refused', async (_, type, size, sentence) => {
  vi.stubGlobal('createImageBitmap', () => Promise.reject(new Error('no')))
  const file = new File([], 'picture', { type })
  // The own property hides the real size, so no 30 MB have to be allocated.
  Object.defineProperty(file, 'size', { value: size })
  await expect(prepareSkinImage(file)).rejects.toThrow(sentence)
})

test('the sky follows the mouse, not a finger, and only where motion is welcome', async () => {
  const layer = { current: document.createElement('div') }
  const { style } = layer.current
  const move = async (pointerType: string, clientX: number) => {
    act(
      () => void window.dispatchEvent(new PointerEvent('pointermove', { pointerType, clientX, clientY: 0 })),
    )
    // The hook writes in an animation frame. This one is requested after it, so the value is there
    // when the promise resolves.
    await new Promise(requestAnimationFrame)
    return style.getPropertyValue('--px')
  }
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  const { unmount } = renderHook(() => useParallax(layer))
  expect(await move('touch', 0)).toBe('')
  // Three quarters across is 2 × 0.75 − 1 = 0.5. Three widths across would be 5 and is held at 1.
  expect(await move('mouse', window.innerWidth * 0.75)).toBe('0.500')
  expect(await move('mouse', window.innerWidth * 3)).toBe('1.000')
  // A change there would style the whole page anew.
  expect(document.documentElement.getAttribute('style')).toBeNull()
  unmount()
  expect(style.getPropertyValue('--px')).toBe('')

  // The wish for less motion is read when the effect starts, so the stub has to change before the
  // hook is rendered again.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  renderHook(() => useParallax(layer))
  expect(await move('mouse', 0)).toBe('')
})

test('half a minute after the last touch the skin stands still, until the next one', () => {
  // This replaces `Date` as well as the timers; the hook compares the two.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const layer = { current: document.createElement('div') }
  renderHook(() => useStillness(layer))
  const isStillAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    return layer.current.hasAttribute('data-still')
  }
  // The seconds add up. The touch at 20 moves the rest to 50: at 49 the skin still moves, at 51 it
  // stands still.
  expect(isStillAfter(20)).toBe(false)
  window.dispatchEvent(new Event('pointerdown'))
  expect(isStillAfter(29)).toBe(false)
  expect(isStillAfter(2)).toBe(true)
  window.dispatchEvent(new Event('keydown'))
  expect(isStillAfter(0)).toBe(false)
  expect(isStillAfter(31)).toBe(true)
})
