import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { PanelId } from './PanelId.ts'

/**
 * What each panel is opened with, by its id. A room adds its entries in its `panelArgs.ts`, with
 * `declare module '#app/navigation/PanelArgs.ts'`; a panel without an entry takes nothing.
 */
export interface PanelArgs {}

export type ArgsOf<Id extends PanelId> = Id extends keyof PanelArgs ? PanelArgs[Id] : NoArgs

interface NoArgs {
  readonly noArgs?: never
}

/** A panel's arguments arrive as its props. The shell also passes `portfolio`, to a panel that declares it. */
export type PanelProps<Id extends PanelId> = ArgsOf<Id> & { account: WalletAccount; onClose: () => void }

/** The panels that can be opened without arguments. */
export type PlainPanelId = { [Id in PanelId]: Record<never, never> extends ArgsOf<Id> ? Id : never }[PanelId]

/** A panel and its arguments as data, for links and proposals. */
export type Destination =
  | { [Id in PanelId]: { view: Id; args: ArgsOf<Id> } }[PanelId]
  | { view: PlainPanelId; args?: undefined }
