// Every screen that covers the shell. A feature adds its line; a tile, tab or link whose screen isn't here is not shown.

import { lazy, type ComponentType, type ReactNode } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { prefillForRow } from '#orders/ordersLoop.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { TokenAction } from '#portfolio/token/TokenDetail.tsx'

import type { Handed, ScreenId } from './mainState.ts'

/** What the main view can give to a panel. */
export interface PanelContext {
  account: WalletAccount
  portfolio: Portfolio | undefined
  handed: Handed
  open: (view: ScreenId, handed?: Handed) => void
  close: () => void
}

export interface PanelLine {
  id: ScreenId
  draw: (context: PanelContext) => ReactNode
}

const early: (() => Promise<unknown>)[] = []

/** A screen that is loaded when it is first drawn, or, `soon`, when the browser has nothing better to do. */
function screen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  when?: 'soon',
): ComponentType<Props> {
  if (when === 'soon') early.push(load)
  return lazy(async () => ({ default: await load() })) as unknown as ComponentType<Props>
}

const SendPanel = screen(() => import('#send/SendPanel.tsx').then((file) => file.SendPanel), 'soon')
const ReceivePanel = screen(
  () => import('#send/receive/ReceivePanel.tsx').then((file) => file.ReceivePanel),
  'soon',
)
export const SettingsPanel = screen(() =>
  import('#settings/SettingsPanel.tsx').then((file) => file.SettingsPanel),
)
const TokenDetail = screen(
  () => import('#portfolio/token/TokenDetail.tsx').then((file) => file.TokenDetail),
  'soon',
)
const ActivityScreen = screen(() =>
  import('#portfolio/activity/ActivityScreen.tsx').then((file) => file.ActivityScreen),
)

export const PANELS: readonly PanelLine[] = [
  {
    id: 'send',
    draw: ({ account, portfolio, handed, open, close }) => (
      <SendPanel
        account={account}
        portfolio={portfolio}
        initial={handed.row}
        initialTo={handed.prefill?.to}
        initialAmount={handed.prefill?.amount}
        onReceive={() => open('receive')}
        onClose={close}
      />
    ),
  },
  { id: 'receive', draw: ({ account, close }) => <ReceivePanel account={account} onClose={close} /> },
  { id: 'activity', draw: ({ account, close }) => <ActivityScreen account={account} onClose={close} /> },
  {
    id: 'token',
    draw: ({ account, handed: { row }, open, close }) =>
      row && (
        <TokenDetail
          row={row}
          account={account}
          can={(action) => hasPanel(TOKEN_ACTIONS[action])}
          onAction={(action) =>
            open(TOKEN_ACTIONS[action], action === 'protect' ? { order: prefillForRow(row) } : { row })
          }
          onClose={close}
        />
      ),
  },
  {
    id: 'settings',
    draw: (context) => <SettingsPanel {...settingsHost(context)} />,
  },
]

/** What the page of a holding leads to. */
const TOKEN_ACTIONS: Readonly<Record<TokenAction, ScreenId>> = {
  buy: 'buyca',
  swap: 'swap',
  send: 'send',
  sell: 'sell',
  private: 'privacy',
  protect: 'orders',
}

/** What leads out of the settings, wherever they are shown. */
export const settingsHost = ({ open, close }: Pick<PanelContext, 'open' | 'close'>) => ({
  has: hasPanel,
  onOpenApprovals: hasPanel('approvals') ? () => open('approvals') : undefined,
  onOpenPasswords: hasPanel('passwords') ? () => open('passwords') : undefined,
  onClose: close,
})

export const hasPanel = (id: ScreenId): boolean => PANELS.some((line) => line.id === id)

/** Fetches what most people open first, so that it opens without a wait. */
export function loadEarlyPanels(): void {
  for (const load of early) load().catch(() => undefined)
}
