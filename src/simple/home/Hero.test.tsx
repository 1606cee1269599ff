import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { loadMotion } from '#app/ui/motion/loadMotion.ts'
import { pause } from '#lib/pause.ts'

import { Hero } from './Hero.tsx'
import { useHiddenAmounts } from './useHiddenAmounts.ts'

function Home({ total }: { total: number | undefined }) {
  return <Hero total={total} isComing={false} change={null} cooling={false} amounts={useHiddenAmounts()} />
}

afterEach(() => {
  cleanup()
  localStorage.clear()
  vi.unstubAllGlobals()
})

test.each([
  ['$12.50', 12.5],
  // Nobody names a price for what is there, as in privacy mode. The amounts below are still somebody’s money.
  ['—', undefined],
])('a total of %s can be covered, and shown again on the next visit', async (text, total) => {
  const { unmount } = render(<Home total={total} />)
  fireEvent.click(screen.getByRole('button', { name: 'Hide' }))
  await screen.findByRole('button', { name: 'Show', pressed: true })
  expect(screen.queryByText(text)).toBeNull()
  unmount()
  render(<Home total={total} />)
  fireEvent.click(screen.getByRole('button', { name: 'Show' }))
  await waitFor(() => screen.getByText(text))
})

test('a total that changes while it is being covered stays covered', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  await loadMotion()
  const { rerender } = render(<Home total={50} />)
  fireEvent.click(screen.getByRole('button', { name: 'Hide' }))
  rerender(<Home total={5000} />)
  await screen.findByRole('button', { name: 'Show', pressed: true })
  // A figure counts for about a second.
  await pause(1200)
  expect(document.querySelector('.z-total')?.textContent).toBe('░▒▓░▒▓▒░')
})
