/*
 * Drives the app directory as a person would, through its filters, tabs and links, outside the
 * extension and the in-app browser. `window.open` is replaced, so no tab opens and its arguments
 * can be checked.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { Toaster } from '#app/ui/Toaster.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { MonadAppsPanel } from './MonadAppsPanel.tsx'

/**
 * Gives null for a missing button, so absence can be tested; `press` throws instead.
 */
const button = (name: string | RegExp) => screen.queryByRole('button', { name })
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

test('the tabs have their own filters, and an app opens in a tab that knows nothing of the wallet', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const onClose = vi.fn<() => void>()
  render(
    <PanelsContext value={{ has: () => true, open: () => undefined, close: onClose }}>
      <MonadAppsPanel account={{} as WalletAccount} onClose={onClose} />
      <Toaster />
    </PanelsContext>,
  )
  press('Perps')
  // Perpl is in the chosen category and Kuru is not; the WalletConnect button ignores the filter.
  expect([/^Perpl/, /^Kuru/, /WalletConnect/].map((name) => !!button(name))).toEqual([true, false, true])

  fireEvent.click(screen.getByRole('tab', { name: 'NEAR' }))
  expect([button('Perps'), button(/WalletConnect/)]).toEqual([null, null])
  press(/^Meta Pool/)
  expect(open).toHaveBeenCalledWith('https://www.metapool.app', '_blank', 'noopener,noreferrer')
  await screen.findByText(/Opening Meta Pool\. Its list of wallets/)
  // The panel closes itself only with the in-app browser.
  expect(onClose).not.toHaveBeenCalled()
})
