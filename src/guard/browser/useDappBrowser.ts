import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { DEFAULT_DAPP_CHAIN_ID, type DappConnection, NO_CONNECTION } from '#guard/core/routeSiteCall.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

type Connections = Readonly<Record<string, DappConnection>>

interface DappBrowserState {
  readonly open: boolean
  readonly url: string
  readonly origin: string
  readonly title: string
  /** By origin. */
  readonly connections: Connections
  /** Requests that wait for the wallet to be unlocked. */
  readonly awaitingUnlock: number
  /** A page that didn't load. It stays until the next one is opened. */
  readonly error: string | null
}

export const NO_PAGE = { open: false, url: '', origin: '', title: '' }

export const useDappBrowser = create<DappBrowserState>((set) => {
  onWipe(() => set({ connections: {}, error: null }))
  return { ...NO_PAGE, connections: loadConnections(), awaitingUnlock: 0, error: null }
})

export function connectionOf(origin: string): DappConnection {
  return useDappBrowser.getState().connections[origin] ?? NO_CONNECTION
}

export function changeConnection(origin: string, change: Partial<DappConnection>): void {
  saveConnections({
    ...useDappBrowser.getState().connections,
    [origin]: { ...connectionOf(origin), ...change },
  })
}

export function deleteConnection(origin: string): void {
  const { [origin]: _, ...others } = useDappBrowser.getState().connections
  saveConnections(others)
}

function loadConnections(): Connections {
  const stored = attempt(() => JSON.parse(localStorage.getItem(guardKeys.dappConnections) ?? '') as unknown)
  return Object.fromEntries(
    Object.entries(asRecord(stored)).map(([origin, record]) => [origin, readConnection(record)]),
  )
}

function saveConnections(connections: Connections): void {
  useDappBrowser.setState({ connections })
  attempt(() => localStorage.setItem(guardKeys.dappConnections, JSON.stringify(connections)))
}

function readConnection(stored: unknown): DappConnection {
  const { evmAccounts, solanaAccount, nearAccount, chainId } = asRecord(stored)
  return {
    evmAccounts: asList(evmAccounts).map(asText).filter(Boolean),
    solanaAccount: asText(solanaAccount) || null,
    nearAccount: asText(nearAccount) || null,
    chainId: typeof chainId === 'number' && Number.isSafeInteger(chainId) ? chainId : DEFAULT_DAPP_CHAIN_ID,
  }
}
