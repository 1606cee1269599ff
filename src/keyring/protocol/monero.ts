import type { MoneroKeys, MoneroSend, MoneroSent, MoneroViewCredentials } from '#keyring/core/signRequests.ts'

import type { Family } from './Family.ts'

export interface MoneroMethods {
  getMoneroViewCredentials(accountId: string): MoneroViewCredentials
  revealMoneroKeys(password: string, accountId: string): MoneroKeys
  sendMonero(accountId: string, send: MoneroSend): MoneroSent
}

export const monero: Family<MoneroMethods> = {
  getMoneroViewCredentials: ['open', 1],
  revealMoneroKeys: ['gated', 2],
  sendMonero: ['gated', 2],
}
