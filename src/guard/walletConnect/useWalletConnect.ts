import { create } from 'zustand'

export interface WcSession {
  readonly topic: string
  readonly name: string
  /** As the site claims it. */
  readonly url: string
  readonly icon: string | undefined
  readonly evm: string | undefined
  readonly solana: string | undefined
}

export interface WalletConnectState {
  /** `stopped`: the kit didn't start, or another tab has taken it over. */
  readonly status: 'starting' | 'ready' | 'stopped'
  readonly sessions: readonly WcSession[]
  readonly error: string | null
}

/** Proposals and requests are not here: they wait in the pipeline's queue. */
export const useWalletConnect = create<WalletConnectState>(() => ({
  status: 'starting',
  sessions: [],
  error: null,
}))

export const clearError = (): void => useWalletConnect.setState({ error: null })
