// A NEAR wallet as NEAR's wallet connectors call it, announced to NEAR Connect.

import type { Channel } from './channel.ts'
import { walletInfo } from './walletInfo.ts'

/**
 * Feeds both the manifest's features and the methods below, so a name added here is announced and
 * callable together.
 */
const SIGNING = ['signMessage', 'signTransaction', 'signAndSendTransaction', 'signAndSendTransactions']

export function offerNear({ ask, on }: Channel): void {
  const method =
    (name: string) =>
    async (request: { network?: string } = {}) => {
      const { network = 'mainnet' } = request
      // Thrown in an async function, so the site gets a rejected promise and the background is
      // never asked. A request without a network counts as mainnet.
      if (network !== 'mainnet') throw new Error(`ZELVAR doesn't support NEAR's ${network}.`)
      return ask(name, [request])
    }
  const wallet = {
    manifest: {
      ...walletInfo,
      id: 'zelvar',
      type: 'injected',
      version: '1.0.0',
      features: {
        ...Object.fromEntries(SIGNING.map((name) => [name, true])),
        signInWithoutAddKey: true,
        mainnet: true,
        testnet: false,
      },
      permissions: {},
    },
    ...Object.fromEntries(
      ['signIn', 'signOut', 'getAccounts', ...SIGNING].map((name) => [name, method(name)]),
    ),
    on,
  }
  const announce = () => dispatchEvent(new CustomEvent('near-wallet-injected', { detail: wallet }))
  // Listens before it announces: a site that gets ready later asks with this event, and one that
  // is listening already hears the announcement below.
  addEventListener('near-selector-ready', announce)
  announce()
  Object.assign(window, { zelvar: { near: wallet } })
}
