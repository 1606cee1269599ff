/*
 * Gathers the wallet, settings and portfolio for the active account and hands them to one of two
 * shells, chosen by `uiMode`. The screen on top is a sibling of the shell and gets the same
 * `main`, so opening one doesn't replace the shell.
 */
import './shell.css'

import { lazy, Suspense, useEffect } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { useLayoutAttributes } from '#app/ui/skins/layoutAttributes.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'
import { usePortfolioRefresh } from '#portfolio/usePortfolioRefresh.ts'

import { OpenScreen } from './OpenScreen.tsx'
import { loadEarlyPanels } from './panels.tsx'
import { simpleBridge } from './simpleBridge.ts'
import { useAccountServices } from './useAccountServices.ts'
import { useArrivals } from './useArrivals.ts'
import { useMainView } from './useMainView.ts'

/**
 * `lazy` expects a default export, so the named one is mapped to it. A shell's code is fetched
 * when it is first drawn.
 */
const PowerShell = lazy(() => import('./PowerShell.tsx').then((file) => ({ default: file.PowerShell })))
const SimpleApp = lazy(() => import('#simple/SimpleApp.tsx').then((file) => ({ default: file.SimpleApp })))

/** The unlocked wallet: a shell, and at most one screen over it. */
export function MainView() {
  const layout = useLayoutAttributes()
  const main = useMainView()
  const wallet = useWalletStore()
  const settings = useSettingsStore()
  // An index beyond the list falls back to the first account; an empty list gives undefined.
  const account = wallet.accounts[wallet.activeIndex] ?? wallet.accounts[0]
  const portfolio = usePortfolio(account)
  const refreshing = usePortfolioRefresh(wallet.accounts, account)
  useArrivals(main.tell, portfolio.data)
  useAccountServices(account?.id)
  useEffect(() => {
    // Leaving the view within 1.5 seconds cancels this.
    const timer = setTimeout(loadEarlyPanels, 1500)
    return () => clearTimeout(timer)
  }, [])
  // This has to stay below the hooks, as React needs the same ones on every render.
  if (!account) return null
  const context = { ...main, account, portfolio: portfolio.data }
  return (
    <>
      <PageShell>
        <Suspense>
          {settings.uiMode === 'simple' ? (
            <SimpleApp bridge={simpleBridge(account, main, wallet, portfolio, refreshing, settings)} />
          ) : (
            <PowerShell main={main} context={{ ...context, layout, refreshing, go: main.go }} />
          )}
        </Suspense>
      </PageShell>
      <OpenScreen main={main} context={context} />
    </>
  )
}
