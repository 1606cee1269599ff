import { lazy, Suspense } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { useLayoutAttributes } from '#app/ui/skins/layoutAttributes.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'

import { PANELS } from './panels.tsx'
import { simpleBridge } from './simpleBridge.ts'
import { useMainView } from './useMainView.ts'

const SimpleApp = lazy(() => import('#simple/SimpleApp.tsx').then((file) => ({ default: file.SimpleApp })))

/** The unlocked wallet: a shell, and at most one panel over it. */
export function MainView() {
  useLayoutAttributes()
  const main = useMainView()
  const wallet = useWalletStore()
  const settings = useSettingsStore()
  const account = wallet.accounts[wallet.activeIndex] ?? wallet.accounts[0]
  const portfolio = usePortfolio(account)
  if (!account) return null
  const panel = PANELS.find(({ id }) => id === main.view)
  const context = { ...main, account, portfolio: portfolio.data }
  return (
    <>
      <PageShell>
        <Suspense>
          <SimpleApp bridge={simpleBridge(account, main, wallet, portfolio, settings)} />
        </Suspense>
      </PageShell>
      <PanelErrorBoundary key={main.view} label="This panel">
        <Suspense>{panel?.draw(context)}</Suspense>
      </PanelErrorBoundary>
    </>
  )
}
