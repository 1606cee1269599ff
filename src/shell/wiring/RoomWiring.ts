import type { ComponentType } from 'react'

import type { Destination, PanelProps } from '#app/navigation/PanelArgs.ts'
import type { PanelId } from '#app/navigation/PanelId.ts'
import type { Panels } from '#app/navigation/usePanels.ts'
import type { Slots } from '#app/navigation/useSlot.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import type { Settings } from '#app/settings/settings.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'
import type { TabId } from '#shell/mainState.ts'

/**
 * Everything that one room adds to the open wallet: the export `wiring` of its file in `shell/panels/`, which is part
 * of every home screen's download and so reaches the room's code only through `load`.
 */
export interface RoomWiring {
  panels?: { readonly [Id in PanelId]?: PanelRow<Id> }
  /** The content of a main tab of the power shell. */
  tabs?: { readonly [Tab in TabId]?: { load: Loader<TabProps> } }
  /** Mounted over both shells and their panels, such as an approval sheet. Each decides when it draws anything. */
  overlays?: readonly LazyRow<AccountProps>[]
  cards?: readonly CardRow[]
  services?: readonly ServiceRow[]
  links?: readonly LinkReader[]
  /** Which panel carries out a proposal, by the name of its tool. */
  tools?: Readonly<Record<string, ToolRow>>
  slots?: Partial<Slots>
  /** Drops the room's caches and preferences of a removed account; never its orders, pay links or keys. */
  forgetAccount?: (account: WalletAccount) => Promise<unknown>
  /** What no recovery phrase brings back, before the wallet leaves this device. Without `accounts` it is locked. */
  goesWithWallet?: (accounts: readonly WalletAccount[]) => Promise<readonly LeavingNote[]>
}

export type Loader<Props> = () => Promise<ComponentType<Props>>

export interface AccountProps {
  account: WalletAccount
  /** Absent while it loads. */
  portfolio: Portfolio | undefined
}

export interface TabProps extends AccountProps {
  proposeFromAgent: (action: AgentAction, meta?: ReceiptMeta) => void
}

export interface PanelRow<Id extends PanelId> {
  load: Loader<PanelProps<Id> & AccountProps>
  /** The network that it pays on. An account without an address there, as one from a single key, is told so instead. */
  on?: string
  /** Its width on a desktop, from the first frame: a card for two columns, or all the room. */
  width?: 'two' | 'wide'
  /** Fetched shortly after home shows its total, so that it opens without a wait. */
  early?: boolean
  /** For a panel that only some platforms or builds have. Whatever leads to it asks `panels.has`. */
  available?: () => boolean
  /** While false nothing offers it. What is already in it, such as an open loop, still leads there. */
  offered?: () => boolean
}

export interface LazyRow<Props> {
  /** Nothing is loaded or drawn while this is false. */
  when?: (settings: Settings) => boolean
  load: Loader<Props>
}

/** `notices`, `search` and `positions` are on the power home; the others on the simple home. */
export type CardPlace = 'notices' | 'search' | 'positions' | 'simpleNotices' | 'simpleHoldings'

/** `hidden`: the person has hidden their amounts. */
export interface CardRow extends LazyRow<AccountProps & { hidden: boolean }> {
  /** English; names the card when it breaks. */
  label: string
  places: readonly CardPlace[]
}

/** Background work for the open account. It is stopped on lock, and started anew for another account. */
export interface ServiceRow {
  when?: (settings: Settings) => boolean
  /**
   * A cheap look into storage, such as for open orders. While false, it is asked again whenever a panel closes, or the offer
   * of a fee coin.
   */
  needed?: (account: WalletAccount) => Promise<boolean>
  /** Resolves to the function that starts the service and returns its stop. */
  load: () => Promise<(host: ServiceHost) => () => void>
}

export interface ServiceHost {
  account: WalletAccount
  /** The latest, or nothing while it loads. */
  portfolio: () => Portfolio | undefined
  panels: Panels
}

/** `tab` is where the person is after closing the panel. */
export type Arrival = Destination & { tab?: TabId }

/** Reads its kind of link and removes it from `address`, which then replaces the page's: a reload doesn't repeat it. */
export type LinkReader = (address: URL) => Arrival | undefined | Promise<Arrival | undefined>

/** Nothing for a proposal that is another room's: two rooms may share a tool. */
export type ToolRow = (
  action: AgentAction,
  rows: readonly PortfolioRow[],
  account: WalletAccount,
) => Destination | undefined
