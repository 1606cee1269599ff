// Outside the extension no site is connected.

import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { queryClient } from '#app/storage/queryClient.ts'

export interface ConnectedSite {
  readonly origin: string
  readonly accounts: readonly string[]
  readonly near?: string
  readonly solana?: string
}

export const EXTENSION_SITES_KEY = ['extension-sites']

export async function listExtensionSites(): Promise<ConnectedSite[]> {
  const sites = await send({ type: 'zelvar-list-conns' })
  return Array.isArray(sites) ? (sites as ConnectedSite[]) : []
}

export async function revokeExtensionSite(origin: string): Promise<void> {
  await send({ type: 'zelvar-revoke-conn', origin })
  await queryClient.invalidateQueries({ queryKey: EXTENSION_SITES_KEY })
}

const send = (message: object) =>
  extensionRuntime()
    ?.sendMessage(message)
    .catch(() => undefined)
