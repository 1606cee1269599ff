import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'

import { animateCollapse } from './animateCollapse.ts'
import { animateNumber } from './animateNumber.ts'
import { crackPaths } from './crackPaths.ts'
import { captureFlip, playFlip } from './flip.ts'
import { haptic, type HapticKind, setNativeHaptics } from './haptic.ts'
import { loadMotion, motionNow } from './loadMotion.ts'
import { playShatterBurst } from './playShatterBurst.ts'
import { scrambleReveal } from './scrambleText.ts'
import { useCountedFigure } from './useCountedFigure.ts'

beforeEach(() => document.body.replaceChildren())
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

function keepStill(still: boolean) {
  vi.stubGlobal('matchMedia', () => ({ matches: still }))
}

function figure(text = ''): HTMLElement {
  const element = document.createElement('p')
  element.textContent = text
  document.body.append(element)
  return element
}

const dollars = (value: number) => `$${value.toFixed(2)}`

test('for people who want things to keep still, everything is there at once', async () => {
  keepStill(true)
  expect(await loadMotion()).toBeUndefined()
  const total = figure()
  await animateNumber(total, 0, 50, dollars)
  expect(total.textContent).toBe('$50.00')
  await scrambleReveal(total, true, '$50.00')
  expect([total.textContent, total.className]).toEqual(['░▒▓░▒▓▒░', 'sm-ghost'])
  await scrambleReveal(total, false, '$50.00')
  expect([total.textContent, total.className]).toEqual(['$50.00', ''])
  await animateCollapse(total)
  expect(total.style.height).toBe('')
  vi.spyOn(total, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 300, 300))
  await playShatterBurst(total)
  expect(document.body.children).toHaveLength(1)
})

test('a later change takes over from an earlier one, and nobody waits for ever', async () => {
  keepStill(false)
  const total = figure('$0.00')
  await animateNumber(total, 0, 80, dollars, 5)
  await animateNumber(total, 0, 50, dollars, 0.02)
  await expect.poll(() => total.textContent).toBe('$50.00')

  const hiding = scrambleReveal(total, true, '$50.00')
  const showing = scrambleReveal(total, false, '$50.00')
  await Promise.all([hiding, showing])
  expect([total.textContent, total.className]).toEqual(['$50.00', ''])
})

/** Every value that a counted figure was written with. */
const written: number[] = []
const write = (value: number) => {
  written.push(value)
  return dollars(value)
}

function Counted({ value, covered = false }: { value: number; covered?: boolean }) {
  const counted = useCountedFigure<HTMLParagraphElement>('total', value, write, covered)
  return <p ref={counted}>{covered ? '░▒▓' : write(value)}</p>
}

test('a figure is found as it was left, counts on from there, and stays covered', async () => {
  keepStill(false)
  await loadMotion()
  const text = () => document.querySelector('p')?.textContent
  /** The lowest value in sight when the screen opens anew. */
  const lowestOf = async (value: number) => {
    cleanup()
    written.length = 0
    render(<Counted value={value} />)
    await act(async () => {})
    return Math.min(...written)
  }
  expect(await lowestOf(80)).toBe(0)
  // To its end: shortly before it, the text is the same.
  await expect.poll(() => written.at(-1)).toBe(80)
  expect(await lowestOf(80)).toBe(80)
  expect(await lowestOf(90)).toBe(80)
  await expect.poll(text).toBe('$90.00')

  cleanup()
  const { rerender } = render(<Counted covered value={70} />)
  await act(async () => {})
  expect(text()).toBe('░▒▓')
  rerender(<Counted value={70} />)
  await act(async () => {})
  expect(text()).toBe('$70.00')

  await sessionHooks.lock.run(0)
  expect(await lowestOf(70)).toBe(0)
})

test('a remembered place is used once, and only by the one it was remembered for', async () => {
  keepStill(false)
  await loadMotion()
  const from = vi.spyOn(motionNow()?.Flip ?? { from: () => undefined }, 'from')
  figure().id = 'coin'
  captureFlip('token', '#coin')
  playFlip('other', '#coin')
  playFlip('token', '#coin')
  expect(from).not.toHaveBeenCalled()
  captureFlip('token', '#coin')
  playFlip('token', '#coin')
  expect(from).toHaveBeenCalledOnce()
})

test('glass cracks from where it was hit to its edge, all around', () => {
  const cracks = crackPaths(100, 60, 200, 8)
  cracks.forEach((crack, k) => {
    expect(crack[0]).toEqual([100, 60])
    const [x = 0, y = 0] = crack.at(-1) ?? []
    const turn = Math.atan2(y - 60, x - 100) / (2 * Math.PI)
    expect(Math.hypot(x - 100, y - 60)).toBeGreaterThan(170)
    expect(Math.abs(((turn - k / 8 + 1.5) % 1) - 0.5)).toBeLessThan(1 / 32)
  })
})

test.each<[HapticKind, unknown, string]>([
  ['tap', 8, 'LIGHT'],
  ['tick', 14, 'MEDIUM'],
  ['success', [10, 40, 18], 'SUCCESS'],
  ['warn', 8, 'WARNING'],
  ['error', [30, 30, 30], 'ERROR'],
])('the finger feels a %s', (kind, pattern, native) => {
  const vibrate = vi.fn<(pattern: unknown) => void>()
  vi.stubGlobal('navigator', { vibrate })
  haptic(kind)
  expect(vibrate).toHaveBeenCalledWith(pattern)

  const felt: string[] = []
  setNativeHaptics({
    notification: async ({ type }) => felt.push(type),
    impact: async ({ style }) => felt.push(style),
  })
  haptic(kind)
  setNativeHaptics(undefined)
  expect(felt).toEqual([native])
  expect(vibrate).toHaveBeenCalledOnce()
})
