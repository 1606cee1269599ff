import { create } from 'zustand'

/** Without a token it asks for the overview. */
interface TokenDetail {
  /** Counts the requests, so that the same token can be asked for twice. */
  seq: number
  token: string | undefined
  buy: boolean
  open: (token?: string, options?: { buy?: boolean }) => void
  /** Gives the latest request once. */
  take: () => { token: string | undefined; buy: boolean }
}

export const useTokenDetailStore = create<TokenDetail>()((set, get) => ({
  seq: 0,
  token: undefined,
  buy: false,
  open: (token, { buy = false } = {}) => set({ seq: get().seq + 1, token, buy }),
  take: () => {
    const { token, buy } = get()
    set({ token: undefined, buy: false })
    return { token, buy }
  },
}))

export const openTokenDetail: TokenDetail['open'] = (token, options) =>
  useTokenDetailStore.getState().open(token, options)
