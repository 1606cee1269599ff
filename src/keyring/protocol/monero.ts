import type {
  MoneroKeys,
  MoneroSendParams,
  MoneroSendResult,
  MoneroServers,
  MoneroViewCredentials,
} from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface MoneroMethods {
  getMoneroViewCredentials(accountId: string): MoneroViewCredentials
  revealMoneroKeys(password: string, accountId: string): MoneroKeys
  /** Builds and signs. The transaction itself stays in the key ring, so that its hash is known before it leaves. */
  signMonero(accountId: string, send: MoneroSendParams): MoneroSendResult
  /** Offers what `signMonero` made, as often as it is called. */
  relayMonero(accountId: string, txHash: string, servers: MoneroServers): void
}

export const monero: Family<MoneroMethods> = {
  getMoneroViewCredentials: ['open', 1],
  revealMoneroKeys: ['gated', 2],
  signMonero: ['gated', 2],
  relayMonero: ['open', 3],
}
