// A site's end of WalletConnect, with WalletConnect's own client. It runs in the test site's page and in tests.
import { SignClient } from '@walletconnect/sign-client'

import { mayGoUnheard } from '#lib/mayGoUnheard.ts'

export const SOLANA = 'solana:5eykt4UsFv8P8NJdTREpY1vzqKqZKvdp'

export interface SiteIdentity {
  readonly name: string
  /** The address that the site gives as its own. */
  readonly claims: string
  /** What the Verify service says of its messages. Without it, nothing. */
  verdict?: { readonly origin: string; readonly isScam?: boolean } | undefined
}

export async function openSiteClient(worldOrigin: string, identity: SiteIdentity) {
  const metadata = { name: identity.name, description: '', url: identity.claims, icons: [] }
  const client = await SignClient.init({
    projectId: 'local',
    relayUrl: `${worldOrigin.replace(/^http/, 'ws')}/x/wc-relay`,
    telemetryEnabled: false,
    logger: 'silent',
    // Clients of one process with the same prefix are one client.
    customStoragePrefix: crypto.randomUUID(),
    metadata: { ...metadata },
    storage: memoryStorage(),
  })
  // In a page the client puts the page's own address there.
  Object.assign(client.metadata, metadata)
  // It doesn't wait for this check of the wallet's goodbye, which fails when a second one comes.
  const engine = client.engine as unknown as { isValidDisconnect: (ended: object) => Promise<void> }
  engine.isValidDisconnect = mayGoUnheard(engine.isValidDisconnect)
  client.core.verify.register = async ({ decryptedId }) => {
    const body = JSON.stringify(identity.verdict ?? null)
    await fetch(`${worldOrigin}/x/wc-verify/${decryptedId}`, { method: 'POST', body })
    return undefined
  }

  /** The link for the wallet, and the session once the person has agreed. */
  async function propose(evmChains: readonly string[] = ['eip155:143'], solana = true) {
    const { uri = '', approval } = await client.connect({
      optionalNamespaces: {
        eip155: {
          chains: [...evmChains],
          methods: [
            'eth_sendTransaction',
            'personal_sign',
            'eth_signTypedData_v4',
            'wallet_switchEthereumChain',
            'wallet_addEthereumChain',
          ],
          events: ['accountsChanged', 'chainChanged'],
        },
        ...(solana && {
          solana: { chains: [SOLANA], methods: ['solana_signMessage', 'solana_signTransaction'], events: [] },
        }),
      },
    })
    const session = async () => {
      const { topic, namespaces } = await approval()
      const addressIn = (namespace: string) => namespaces[namespace]?.accounts[0]?.split(':')[2] ?? ''
      const request = (method: string, params: unknown) => {
        const chainId = method.startsWith('solana_') ? SOLANA : (evmChains[0] ?? '')
        return client.request<unknown>({ topic, chainId, request: { method, params } })
      }
      const disconnect = () =>
        client.disconnect({ topic, reason: { code: 6000, message: 'User disconnected.' } })
      return { topic, evm: addressIn('eip155'), solana: addressIn('solana'), request, disconnect }
    }
    return { uri, session: session() }
  }

  const close = async () => {
    client.core.heartbeat.stop()
    await client.core.relayer.transportClose()
  }
  return { client, propose, close }
}

/** Left alone, the client writes into the working folder, or into the browser's databases beside the wallet's. */
function memoryStorage() {
  const records = new Map<string, unknown>()
  return {
    getItem: async <Value>(key: string) => records.get(key) as Value | undefined,
    setItem: async (key: string, value: unknown) => void records.set(key, value),
    removeItem: async (key: string) => void records.delete(key),
    getKeys: async () => [],
    getEntries: async () => [],
  }
}
