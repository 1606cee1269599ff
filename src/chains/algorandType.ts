import { create } from 'zustand'

import { onAccountRemoved, onWipe } from '#app/session/sessionHooks.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import type { AlgorandKeyType } from '#keyring/core/signRequests.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { isRecord } from '#lib/isRecord.ts'

// Every account has two Algorand addresses: the one that newer wallets derive from the phrase, and an older one.

export const ALGORAND_TYPE_STORAGE_KEY = chainsKeys.algorandType

type Chosen = Readonly<Record<string, 'classic'>>

interface AlgorandTypes {
  /** By the id of the account; the others use the newer address. */
  byAccount: Chosen
  set: (accountId: string, type: AlgorandKeyType) => void
  forget: (accountId: string) => void
  reload: () => void
}

export const useAlgorandTypeStore = create<AlgorandTypes>()((set, get) => {
  const write = (byAccount: Chosen) => {
    set({ byAccount })
    try {
      if (Object.keys(byAccount).length === 0) localStorage.removeItem(ALGORAND_TYPE_STORAGE_KEY)
      else localStorage.setItem(ALGORAND_TYPE_STORAGE_KEY, JSON.stringify(byAccount))
    } catch {
      // The choice holds until the page is left.
    }
  }
  const without = (accountId: string): Chosen =>
    Object.fromEntries(Object.entries(get().byAccount).filter(([id]) => id !== accountId))
  return {
    byAccount: stored(),
    set: (accountId, type) =>
      write(type === 'classic' ? { ...get().byAccount, [accountId]: type } : without(accountId)),
    forget: (accountId) => {
      if (accountId in get().byAccount) write(without(accountId))
    },
    reload: () => set({ byAccount: stored() }),
  }
})

export function algorandTypeOf(accountId: string): AlgorandKeyType {
  return useAlgorandTypeStore.getState().byAccount[accountId] ?? 'pera'
}

export const setAlgorandType: AlgorandTypes['set'] = (accountId, type) =>
  useAlgorandTypeStore.getState().set(accountId, type)

export const forgetAlgorandType: AlgorandTypes['forget'] = (accountId) =>
  useAlgorandTypeStore.getState().forget(accountId)

export function useAlgorandType({
  id,
}: Pick<WalletAccount, 'id'>): [type: AlgorandKeyType, choose: (type: AlgorandKeyType) => void] {
  const type = useAlgorandTypeStore(({ byAccount }) => byAccount[id] ?? 'pera')
  return [type, (chosen) => setAlgorandType(id, chosen)]
}

/** "" for accounts that have none. */
export function algorandAddressOf(
  account: Pick<WalletAccount, 'algorandAddress' | 'algorandClassicAddress'>,
  type: AlgorandKeyType,
): string {
  return (type === 'classic' ? account.algorandClassicAddress : account.algorandAddress) || ''
}

export function otherAlgorandType(type: AlgorandKeyType): AlgorandKeyType {
  return type === 'classic' ? 'pera' : 'classic'
}

/** Keeps nothing of accounts that have left the wallet. */
export function followAlgorandTypes(): () => void {
  const stops = [
    onAccountRemoved(({ id }) => forgetAlgorandType(id)),
    onWipe(() => useAlgorandTypeStore.setState({ byAccount: {} })),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

function stored(): Chosen {
  try {
    const map: unknown = JSON.parse(localStorage.getItem(ALGORAND_TYPE_STORAGE_KEY) ?? '{}')
    if (!isRecord(map)) return {}
    return Object.fromEntries(
      Object.entries(map).flatMap(([id, type]) => (type === 'classic' ? [[id, type] as const] : [])),
    )
  } catch {
    return {}
  }
}
