import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { Hero } from './Hero.tsx'
import { useHiddenAmounts } from './useHiddenAmounts.ts'

function Home({ total }: { total: number | undefined }) {
  return <Hero total={total} isComing={false} change={null} cooling={false} amounts={useHiddenAmounts()} />
}

afterEach(() => {
  cleanup()
  localStorage.clear()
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
