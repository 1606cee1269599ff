import { useEffect } from 'react'
import { createPortal } from 'react-dom'

import { usePanels } from '#app/navigation/usePanels.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { useWideScreen } from '#app/ui/useWideScreen.ts'
import { PullToRefresh } from '#portfolio/PullToRefresh.tsx'

import { AccountSwitcher } from './accounts/AccountSwitcher.tsx'
import { CopyAddressButton } from './accounts/CopyAddressButton.tsx'
import { ThumbActionBar } from './home/HomeActions.tsx'
import { ExtensionDownload } from './install/ExtensionDownload.tsx'
import { InstallPill } from './install/InstallPill.tsx'
import type { TabId } from './mainState.ts'
import { NavBar, SideTabs, TopNav } from './nav/NavBar.tsx'
import { useNavT } from './nav/texts.ts'
import { openTabs, TAB_SCREENS, type TabContext } from './tabs.tsx'

export function PowerShell({ tab, context }: { tab: TabId; context: TabContext }) {
  const { layout, account } = context
  // Not returned: newer browsers give a promise, which React would call as the effect's cleanup.
  useEffect(() => {
    window.scrollTo(0, 0)
  }, [tab])
  const Tab = TAB_SCREENS[tab]
  const bar = { tabs: openTabs, active: tab, onChange: context.go }
  // A bar with a single tab would lead nowhere.
  const hasBar = openTabs.length > 1
  const sided = hasBar && (layout.nav === 'pill' || layout.nav === 'dock')
  return (
    <>
      <header className="z-bar">
        <AccountSwitcher />
        <div className="z-bar__do">
          <CopyAddressButton address={account.evmAddress} />
          <InstallPill />
          <ExtensionDownload variant="header" />
          <GuideButton />
          <LockButton />
        </div>
      </header>
      {hasBar && layout.nav === 'top' && <TopNav {...bar} />}
      <div className={`z-shell ${sided ? 'z-shell--sided' : ''}`}>
        {sided && <SideTabs {...bar} />}
        <PullToRefresh onRefresh={context.refreshing.refresh}>
          <div key={tab} className="z-shell__tab">
            <PanelErrorBoundary label="This section" inline>
              {Tab && <Tab {...context} />}
            </PanelErrorBoundary>
          </div>
        </PullToRefresh>
      </div>
      {createPortal(
        <>
          {hasBar && <NavBar {...bar} variant={layout.nav} />}
          {layout.actions === 'thumb' && tab === 'wallet' && <ThumbActionBar {...context} />}
        </>,
        document.body,
      )}
    </>
  )
}

function GuideButton() {
  const t = useNavT()
  const { open } = usePanels()
  return (
    <HeadButton
      icon="info"
      label={t('header.guide')}
      title={t('header.guideTitle')}
      onClick={() => open('guide')}
    />
  )
}

function LockButton() {
  const t = useNavT()
  const lock = useWalletStore((wallet) => wallet.lock)
  return <HeadButton icon="lock" label={t('header.lock')} onClick={() => void lock()} />
}

/** With its word where there is room, as its neighbours have theirs. */
function HeadButton({
  icon,
  label,
  title,
  onClick,
}: {
  icon: IconName
  label: string
  title?: string
  onClick: () => void
}) {
  const wide = useWideScreen()
  if (!wide) return <IconButton icon={icon} label={label} raised onClick={onClick} />
  return (
    <button className="z-chip" type="button" title={title} onClick={onClick}>
      <Icon name={icon} small />
      {label}
    </button>
  )
}
