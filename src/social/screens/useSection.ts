import { createContext, use, useCallback, useState } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Persona } from '#social/personas/Persona.ts'

/** Who the account posts as. */
export interface Writer extends Persona {
  /** Absent until it is known, and for an account without an EVM key. */
  readonly address: Hex | undefined
}

/** What every screen of the social section shares. */
export interface Section {
  readonly account: WalletAccount
  readonly writer: Writer
  /** Opens buying a token by its address: with "monad" if the wallet knows the token there, else without a network. */
  readonly onBuyToken: (address: string, chainId?: string) => void
  /** Shows whom the account posts as, where a persona gets its money. */
  readonly onOpenPersona: () => void
  /** Counts how often the person pressed the tab that is open already: its list begins anew. */
  readonly asked: number
}

/** Provided by `Social`; a test provides its own. */
export const SectionContext = createContext<Section | undefined>(undefined)

export function useSection(): Section {
  const section = use(SectionContext)
  if (!section) throw new Error('Outside the social section')
  return section
}

/** Whether the account posts as this address. */
export function useIsMe(address: Hex): boolean {
  return useSection().writer.address?.toLowerCase() === address.toLowerCase()
}

/** What is open in the place of a tab's list. Another press of the tab closes it. */
export function useOpened<Item>(): [opened: Item | undefined, open: (item: Item | undefined) => void] {
  const { asked } = useSection()
  const [latest, setLatest] = useState<{ item: Item | undefined; asked: number }>()
  const open = useCallback((item: Item | undefined) => setLatest({ item, asked }), [asked])
  return [latest?.asked === asked ? latest.item : undefined, open]
}
