import './shell.css'

import { useMemo } from 'react'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { SlotsContext } from '#app/navigation/useSlot.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { useLayoutAttributes } from '#app/ui/skins/layoutAttributes.ts'
import { useExternalBalances, useExternalView } from '#portfolio/external/useExternalBalances.ts'
import { useHomeFacts } from '#portfolio/useHomeFacts.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'
import { usePortfolioRefresh } from '#portfolio/usePortfolioRefresh.ts'

import { useProposals } from './dispatch/useProposals.ts'
import { OpenScreen } from './OpenScreen.tsx'
import { simpleBridge } from './simpleBridge.ts'
import { useArrivals } from './useArrivals.ts'
import { useHomeWidget } from './useHomeWidget.ts'
import { useMainView } from './useMainView.ts'
import { Overlays } from './wiring/LazyRows.tsx'
import { SLOTS } from './wiring/rooms.ts'
import { useServices } from './wiring/useServices.ts'

const PowerShell = lazyScreen(() => import('./PowerShell.tsx').then((file) => file.PowerShell))
const SimpleApp = lazyScreen(async () => {
  const file = await import('#simple/SimpleApp.tsx')
  file.preloadSections()
  return file.SimpleApp
})

/** The shell that the person chose. It comes with the wallet, so that no empty page stands between the lock and home. */
export const preloadShell = (): Promise<void> =>
  (useSettingsStore.getState().uiMode === 'simple' ? SimpleApp : PowerShell).preload()

export function MainView() {
  const layout = useLayoutAttributes()
  const [main, does] = useMainView()
  const wallet = useWalletStore()
  const settings = useSettingsStore()
  const account = wallet.account ?? undefined
  const { data: portfolio } = usePortfolio(account)
  const external = useExternalView(account)
  const { refresh, cooling } = usePortfolioRefresh(account)
  const { data: holdings = [] } = useExternalBalances(account)
  const modes = SLOTS.unattendedModes ?? []
  const proposeFromAgent = useProposals(main.view, does, { account, portfolio, holdings, modes })
  useArrivals(does.arrive, portfolio)
  useServices(account, portfolio, does, main.view)
  const { holds, isComing, total } = useHomeFacts(account)
  useHomeWidget(total)
  // Thousands of holdings take a while to draw; a panel that opens or closes over them changes none.
  const shell = useMemo(() => {
    if (!account) return null
    const refreshing = { refresh, cooling }
    return settings.uiMode === 'simple' ? (
      <SimpleApp
        bridge={simpleBridge(
          account,
          does,
          wallet,
          { portfolio, external, proposeFromAgent },
          refreshing,
          settings,
        )}
      />
    ) : (
      <PowerShell
        tab={main.tab}
        context={{ ...does, account, portfolio, layout, refreshing, proposeFromAgent }}
      />
    )
  }, [
    account,
    does,
    wallet,
    portfolio,
    external,
    refresh,
    cooling,
    settings,
    layout,
    main.tab,
    proposeFromAgent,
  ])
  if (!account) return null
  return (
    <PanelsContext value={does}>
      <SlotsContext value={SLOTS}>
        <PageShell>{shell}</PageShell>
        <OpenScreen
          main={main}
          isHomeRead={holds !== 'unknown' || !isComing}
          account={account}
          portfolio={portfolio}
          onClose={does.close}
        />
        <Overlays account={account} portfolio={portfolio} />
      </SlotsContext>
    </PanelsContext>
  )
}
