import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { ExitForm } from './ExitForm.tsx'
import { EXIT_PATHS } from './exitPaths.ts'
import type { ExitRun } from './useExitRun.ts'
import type { ExitState } from './useExitState.ts'

afterEach(cleanup)

const ONE = 10n ** 18n
const runner = {
  action: { busy: false, blocked: false },
  button: 'main',
  run: vi.fn<ExitRun['run']>(),
} as unknown as ExitRun

test.each([
  ['nothing is held', 0n, '1', 'You have no gMON.'],
  ['no amount is written', ONE, '', 'Enter an amount.'],
  ['too much is', ONE, '2', 'That’s more than you have.'],
  ['nothing is missing', ONE, '1', undefined],
])('the button says under itself why it rests: %s', (_, shares, text, reason) => {
  const state = { positions: { gMON: { shares, assets: shares } } } as ExitState
  const { container } = render(
    <ExitForm symbol="gMON" state={state} text={text} onText={() => undefined} runner={runner} />,
  )
  screen.getByText(shares ? 'Balance 1' : 'Balance 0')
  expect(container.lastElementChild?.textContent?.trim() || undefined).toBe(reason)
})

test('what leaving at once brings is shown anew when the pool’s fee has changed', async () => {
  let feePct = 0.2
  const shown = () => ({ facts: { 'You get now': `${100 - feePct} MON` }, netMon: ONE })
  const preview = vi.spyOn(EXIT_PATHS.instant, 'preview').mockImplementation(() => Promise.resolve(shown()))
  const form = () => {
    const state = {
      positions: { shMON: { shares: 100n * ONE, assets: 100n * ONE } },
      pool: { available: 1_000n * ONE, utilization: 0.2, feePct },
    } as ExitState
    return <ExitForm symbol="shMON" state={state} text="100" onText={() => undefined} runner={runner} />
  }
  const { rerender } = render(form())
  await screen.findByText('99.8 MON')
  rerender(form())
  expect(preview).toHaveBeenCalledTimes(1)
  feePct = 0.9
  rerender(form())
  await screen.findByText('99.1 MON')
})
