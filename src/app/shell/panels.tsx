// Every panel that exists, in the order in which they stack. A feature adds its line; a tile, tab or link whose panel
// isn't here is not shown.

import { lazy, type ComponentType, type ReactNode } from 'react'

import type { PanelId } from '#app/ui/viewId.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import type { Handed } from './mainState.ts'

/** What the main view can give to a panel. */
export interface PanelContext {
  account: WalletAccount
  portfolio: Portfolio | undefined
  handed: Handed
  open: (view: PanelId, handed?: Handed) => void
  close: () => void
}

export interface PanelLine {
  id: PanelId
  draw: (context: PanelContext) => ReactNode
  /** The panel is made afresh when this changes. */
  key?: (context: PanelContext) => string
  /** What is forgotten when it closes, besides the prefill. */
  clears?: readonly (keyof Handed)[]
}

/** A screen that is loaded when it is first drawn. */
function screen<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  return lazy(async () => ({ default: await load() })) as unknown as ComponentType<Props>
}

const SendPanel = screen(() => import('#send/SendPanel.tsx').then((file) => file.SendPanel))
const ReceivePanel = screen(() => import('#send/receive/ReceivePanel.tsx').then((file) => file.ReceivePanel))

export const PANELS: readonly PanelLine[] = [
  {
    id: 'send',
    draw: ({ account, portfolio, handed, close }) => (
      <SendPanel
        account={account}
        portfolio={portfolio}
        initial={handed.row}
        initialTo={handed.prefill?.to}
        initialAmount={handed.prefill?.amount}
        onClose={close}
      />
    ),
    clears: ['row'],
  },
  { id: 'receive', draw: ({ account, close }) => <ReceivePanel account={account} onClose={close} /> },
]

export const hasPanel = (id: PanelId): boolean => PANELS.some((line) => line.id === id)

export const clearedBy = (id: PanelId): readonly (keyof Handed)[] =>
  PANELS.find((line) => line.id === id)?.clears ?? []
