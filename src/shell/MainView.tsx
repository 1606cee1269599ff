import './shell.css'

import { lazy, Suspense, useEffect, useMemo } from 'react'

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

const PowerShell = lazy(() => import('./PowerShell.tsx').then((file) => ({ default: file.PowerShell })))
const SimpleApp = lazy(() => import('#simple/SimpleApp.tsx').then((file) => ({ default: file.SimpleApp })))

/** The unlocked wallet: a shell, and at most one screen over it. */
export function MainView() {
  const layout = useLayoutAttributes()
  const [main, does] = useMainView()
  const wallet = useWalletStore()
  const settings = useSettingsStore()
  const account = wallet.account ?? undefined
  const { data: portfolio } = usePortfolio(account)
  const { refresh, cooling } = usePortfolioRefresh(wallet.accounts, account)
  useArrivals(does.tell, portfolio)
  useAccountServices(account?.id, portfolio)
  useEffect(() => {
    const timer = setTimeout(loadEarlyPanels, 1500)
    return () => clearTimeout(timer)
  }, [])
  // Thousands of holdings take a while to draw; a panel that opens or closes over them changes none.
  const shell = useMemo(() => {
    if (!account) return null
    const refreshing = { refresh, cooling }
    return settings.uiMode === 'simple' ? (
      <SimpleApp bridge={simpleBridge(account, does, wallet, portfolio, refreshing, settings)} />
    ) : (
      <PowerShell tab={main.tab} context={{ ...does, account, portfolio, layout, refreshing }} />
    )
  }, [account, does, wallet, portfolio, refresh, cooling, settings, layout, main.tab])
  if (!account) return null
  return (
    <>
      <PageShell>
        <Suspense>{shell}</Suspense>
      </PageShell>
      <OpenScreen main={main} context={{ ...does, account, portfolio, handed: main.handed }} />
    </>
  )
}
