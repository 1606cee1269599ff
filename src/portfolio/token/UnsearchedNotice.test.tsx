/*
 * Checks that the notice names a single network, counts several, and leaves out those that are
 * silent altogether.
 */
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { UnsearchedNotice } from './UnsearchedNotice.tsx'

// In the third case bnb is in both lists, so one network remains and the singular text returns.
test.each<[readonly string[], readonly string[], string]>([
  [['base'], [], 'Some coins on Base may be missing: its explorer doesn’t answer.'],
  [['base', 'bnb'], [], 'Some coins on 2 networks may be missing: their explorers don’t answer.'],
  [['base', 'bnb'], ['bnb'], 'Some coins on Base may be missing: its explorer doesn’t answer.'],
  [[], ['bnb'], ''],
])('explorers that refuse: %j, networks that are silent anyway: %j', (unsearched, silent, text) => {
  const chainErrors = silent.map((chainId) => ({ chainId, error: 'silent' }))
  // Holds just the two fields that the notice reads, hence the cast.
  const portfolio = { unsearched, chainErrors } as unknown as Portfolio
  expect(render(<UnsearchedNotice portfolio={portfolio} />).container.textContent).toBe(text)
})
