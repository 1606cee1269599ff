import { commonT, useCommonT } from '#app/i18n/common.ts'
import type { TabId } from '#shell/mainState.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { NavIcon } from '#app/ui/NavIcon.tsx'
import { UnreadMark, useUnreadText } from '#app/ui/talk/UnreadCount.tsx'
import { useUnreadMail } from '#messaging/unreadMail.ts'

export interface BarProps {
  /** Those that have something to show, in their order. */
  tabs: readonly TabId[]
  active: TabId
  onChange: (tab: TabId) => void
}

const LABELS = {
  wallet: 'nav.wallet',
  trade: 'nav.trade',
  messages: 'nav.social',
  agent: 'nav.agent',
  nfts: 'nav.nfts',
  settings: 'nav.settings',
} as const satisfies Record<TabId, Parameters<typeof commonT>[0]>

export function TabButton({
  tab,
  active,
  onChange,
  side = false,
  titled = false,
}: Omit<BarProps, 'tabs'> & { tab: TabId; side?: boolean; titled?: boolean }) {
  const t = useCommonT()
  const label = t(LABELS[tab])
  const accountId = useWalletStore((wallet) => wallet.account?.id ?? '')
  const unread = useUnreadMail((counts) => (tab === 'messages' && counts[accountId]) || 0)
  const unreadText = useUnreadText(unread)
  return (
    <button
      type="button"
      {...(side ? { 'data-side-tab': tab } : { 'data-tab': tab })}
      aria-label={label}
      aria-description={unreadText}
      // On a narrow phone the strip has no room for words.
      title={titled ? label : undefined}
      aria-current={tab === active ? 'page' : undefined}
      onClick={() => onChange(tab)}
    >
      <UnreadMark count={unread}>
        <NavIcon tab={tab} active={tab === active} />
      </UnreadMark>
      <span>{label}</span>
    </button>
  )
}
