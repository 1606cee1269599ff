/*
 * Draws the full shell: a header, the open tab and the bars for moving between tabs. `main` holds
 * the tab and the way to change it, while `layout` decides which bars appear and where. The tab's
 * content comes from `drawTab`, which gets the shared context.
 */
import { Suspense } from 'react'
import { createPortal } from 'react-dom'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { PullToRefresh } from '#portfolio/PullToRefresh.tsx'

import { AccountSwitcher } from './accounts/AccountSwitcher.tsx'
import { CopyAddressButton } from './accounts/CopyAddressButton.tsx'
import { ThumbActionBar } from './home/HomeActions.tsx'
import { useWideScreen } from './home/useWideScreen.ts'
import { ExtensionDownload } from './install/ExtensionDownload.tsx'
import { InstallPill } from './install/InstallPill.tsx'
import { NavBar, SideTabs, TopNav } from './nav/NavBar.tsx'
import { useNavT } from './nav/texts.ts'
import { drawTab, openTabs, type TabContext } from './tabs.tsx'
import type { MainView } from './useMainView.ts'

/** The shell for people who want every dial. */
export function PowerShell({ main, context }: { main: MainView; context: TabContext }) {
  const { layout, account } = context
  // All the bars share these props, so they agree on the active tab.
  const bar = { tabs: openTabs, active: main.tab, onChange: main.go }
  // One tab leads nowhere.
  const hasBar = openTabs.length > 1
  // Side tabs come with the `pill` and `dock` layouts, and only if there is more than one tab.
  const sided = hasBar && (layout.nav === 'pill' || layout.nav === 'dock')
  // The `key` on the tab's wrapper remounts it on every change of tab, so an error caught in one
  // section doesn't linger in the next. The portal puts the bottom bars directly in the body,
  // outside the shell's own elements. The thumb actions show on the `wallet` tab alone, and the
  // top bar is told to hide while a screen is open.
  return (
    <>
      <header className="z-bar">
        <AccountSwitcher />
        <div className="z-bar__do">
          <CopyAddressButton address={account.evmAddress} />
          <InstallPill />
          <ExtensionDownload variant="header" />
          <LockButton />
        </div>
      </header>
      {hasBar && layout.nav === 'top' && <TopNav {...bar} hidden={main.view !== 'none'} />}
      <div className={`z-shell ${sided ? 'z-shell--sided' : ''}`}>
        {sided && <SideTabs {...bar} />}
        <PullToRefresh onRefresh={context.refreshing.refresh}>
          <div key={main.tab} className="z-shell__tab">
            <PanelErrorBoundary label="This section" inline>
              <Suspense fallback={<GhostRows />}>{drawTab(main.tab, context)}</Suspense>
            </PanelErrorBoundary>
          </div>
        </PullToRefresh>
      </div>
      {createPortal(
        <>
          {hasBar && <NavBar {...bar} variant={layout.nav} />}
          {layout.actions === 'thumb' && main.tab === 'wallet' && <ThumbActionBar {...context} />}
        </>,
        document.body,
      )}
    </>
  )
}

function LockButton() {
  const t = useNavT()
  // Selecting just the action spares this button a render when other wallet state changes.
  const lock = useWalletStore((wallet) => wallet.lock)
  const wide = useWideScreen()
  // `void` drops the promise, so the click handler returns nothing.
  const press = () => void lock()
  // The narrow form shows only an icon, so the text becomes its label.
  if (!wide) return <IconButton icon="lock" label={t('header.lock')} raised onClick={press} />
  return (
    <Button intent="ghost" icon="lock" onClick={press}>
      {t('header.lock')}
    </Button>
  )
}
