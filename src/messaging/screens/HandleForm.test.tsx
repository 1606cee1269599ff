import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { SlotsContext } from '#app/navigation/useSlot.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { HandleForm } from './HandleForm.tsx'

test('who can’t be told what it costs to get paid by a name hears so, and can ask again', async () => {
  const cost = vi.fn<() => Promise<bigint>>()
  cost.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(10n ** 16n)
  const turnOn = vi.fn<() => never>()
  render(
    <SlotsContext value={{ PayableName: async () => ({ cost, turnOn }) }}>
      <HandleForm mailer={{} as Mailer} />
    </SlotsContext>,
  )
  await screen.findByText(/^What it costs to get paid/)
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await screen.findByRole('checkbox', { name: /^Friends can pay me .* 0\.01 MON/ })
  expect(screen.queryByText(/^What it costs to get paid/)).toBeNull()
})
