import { create } from 'zustand'

export interface SendPrefill {
  to?: string
  amount?: string
  token?: string
}

interface SendRequests {
  mainSend: SendPrefill | null
  pqSend: SendPrefill | null
  openMainSend: (request: SendPrefill) => void
  openPqSend: (request: SendPrefill) => void
  clear: () => void
}

/** Opens a send screen from anywhere: the main view takes each request as it arrives and clears it. */
export const useSendRequestStore = create<SendRequests>()((set) => ({
  mainSend: null,
  pqSend: null,
  openMainSend: (request) => set({ mainSend: request, pqSend: null }),
  openPqSend: (request) => set({ pqSend: request, mainSend: null }),
  clear: () => set({ mainSend: null, pqSend: null }),
}))

export function cleanSendPrefill(prefill: SendPrefill): SendPrefill {
  const clean: SendPrefill = {}
  for (const field of ['to', 'amount', 'token'] as const) {
    const text = prefill[field]?.trim()
    if (text) clean[field] = text
  }
  return clean
}
