import { create } from 'zustand'

import type { AlgorandKeyType } from '#keyring/core/signRequests.ts'

/** Where the Algorand panel opens. Ids are decimal text, "0" being ALGO; a swap is ALGO for USDC unless it says otherwise. */
export interface AlgorandRequest {
  view?: 'home' | 'swap' | 'token'
  fromId?: string
  toId?: string
  assetId?: string
  /** Becomes the account's chosen address. */
  accountType?: AlgorandKeyType
}

interface AlgorandRequests {
  pending: AlgorandRequest | null
  request: (request: AlgorandRequest) => void
  /** Gives the latest request once. */
  take: () => AlgorandRequest | null
}

export const useAlgorandRequestStore = create<AlgorandRequests>()((set, get) => ({
  pending: null,
  request: (pending) => set({ pending }),
  take: () => {
    const { pending } = get()
    if (pending) set({ pending: null })
    return pending
  },
}))

/** Opens the panel from anywhere: the main view takes each request as it arrives. */
export function openAlgorandPanel(request: AlgorandRequest = { view: 'home' }): void {
  useAlgorandRequestStore.getState().request(request)
}
