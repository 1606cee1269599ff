import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { splitPrivateHoldings } from '#portfolio/core/splitPrivateHoldings.ts'

import { NothingHeld } from './NothingHeld.tsx'

afterEach(() => {
  cleanup()
  useSettingsStore.setState(DEFAULT_SETTINGS)
})

test.each([
  ['there is nothing', {}, [], 'Get some first.'],
  ['a network is switched off', { monad: false, 'arc-testnet': false }, [], /^Monad is switched off/],
  ['several are', { monad: false, base: false }, [], /^2 networks are switched off/],
  ['a network is silent', { monad: false }, [{ chainId: 'base', error: '' }], /^Base doesn’t answer/],
])('nothing to choose from, because %s', (_, chainEnabled, chainErrors, text) => {
  useSettingsStore.setState({ chainEnabled })
  const portfolio = { rows: [], chainErrors } as unknown as Portfolio
  render(<NothingHeld portfolio={portfolio} title="Nothing here" text="Get some first." />)
  expect(screen.getByText(text)).toBeTruthy()
  // Only where it is known.
  expect(screen.queryByText('Nothing here') !== null).toBe(text === 'Get some first.')
})

test.each([
  ['doesn’t answer', { unread: ['Bitcoin'] }, /^No coins found so far ?Bitcoin doesn’t answer/],
  ['is still asked', { loading: true }, /^$/],
  ['has nothing', {}, /^Nothing here ?Get some first/],
])('nothing to choose from where other networks count, and Bitcoin %s', (_, more, text) => {
  const read = { loading: false, unread: [], unreadPrivate: [] }
  const view = { ...splitPrivateHoldings([], null, 0), ...read, ...more }
  const portfolio = { rows: [], chainErrors: [] } as unknown as Portfolio
  const elsewhere = { held: [], opens: 'holding', view } as const
  render(
    <NothingHeld portfolio={portfolio} title="Nothing here" text="Get some first." elsewhere={elsewhere} />,
  )
  expect(document.body.textContent).toMatch(text)
})
