import { type IWalletKit, WalletKit, type WalletKitTypes } from '@reown/walletkit'
import { Core } from '@walletconnect/core'

import { WALLETCONNECT_PROJECT_ID, walletConnect } from '#config/deployment/connections.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { kvStore } from '#lib/kvStore.ts'
import { mayGoUnheard } from '#lib/mayGoUnheard.ts'

export interface OpenKit {
  readonly kit: IWalletKit
  /** Disconnects the kit from the relay for good. */
  readonly close: () => void
}

interface Publisher {
  readonly queue: ReadonlyMap<string, { readonly request: unknown; readonly opts: unknown }>
  readonly rpcPublish: (request: unknown, opts: unknown) => Promise<unknown>
  checkQueue: () => void
}

/** WalletConnect's kit without its reporting. It stores nothing once `mayWrite` says no. */
export async function openKit(mayWrite: () => boolean): Promise<OpenKit> {
  const { relayUrl, verifyUrl, metadata } = walletConnect
  // Cores with the same prefix are one object, even a closed one.
  const instance = crypto.randomUUID()
  const core = new Core({
    projectId: WALLETCONNECT_PROJECT_ID,
    relayUrl,
    customStoragePrefix: instance,
    storage: kitStorage(instance, mayWrite),
    telemetryEnabled: false,
    logger: 'silent',
  })
  // It reports every start with a lasting id, whatever `telemetryEnabled` says.
  core.eventClient.init = () => Promise.resolve()
  // Beside each sealed answer it tells the relay the method, the contract and the signature or hash, in the clear.
  const publish = core.relayer.publish.bind(core.relayer)
  core.relayer.publish = (topic, message, { tvf: _, ...rest } = {}) => publish(topic, message, rest)
  // It doesn't wait for what it sends again, which fails while the relay refuses.
  const publisher = core.relayer.publisher as unknown as Publisher
  publisher.checkQueue = () => {
    for (const { request, opts } of publisher.queue.values())
      publisher.rpcPublish(request, opts).catch(() => undefined)
  }
  if (verifyUrl) core.verify.resolve = ({ hash }) => fetchJson(`${verifyUrl}/${hash}`, { fetch }) as never

  const kit = await WalletKit.init({
    core: core as WalletKitTypes.Options['core'],
    metadata: { ...metadata },
    // The pipeline has the queue. The kit's own would hide every request behind an unanswered one.
    signConfig: { disableRequestQueue: true },
  })
  // The kit puts the page's own address there, which in the phone app and the extension is not the public one.
  Object.assign(kit.engine.signClient.metadata, metadata)
  // It doesn't wait for this check of a site's goodbye, which fails when a second one comes.
  const engine = kit.engine.signClient.engine as unknown as {
    isValidDisconnect: (ended: object) => Promise<void>
  }
  engine.isValidDisconnect = mayGoUnheard(engine.isValidDisconnect)
  const close = () => {
    core.heartbeat.stop()
    // Otherwise the kit reconnects when the device comes online, and takes messages meant for the next kit.
    core.relayer.transportOpen = () => Promise.resolve()
    core.relayer.transportClose().catch(() => undefined)
  }
  return { kit, close }
}

/** Left alone, the kit keeps its keys in a database of its own. */
function kitStorage(instance: string, mayWrite: () => boolean) {
  const keyOf = (key: string) => guardKeys.walletConnectPrefix + key.replace(`:${instance}`, '')
  return {
    getItem: async <Value>(key: string) => (await kvStore.get(keyOf(key))) as Value | undefined,
    setItem: async (key: string, value: unknown) => {
      // Through JSON, because some of its records carry functions.
      if (mayWrite()) await kvStore.set(keyOf(key), JSON.parse(JSON.stringify(value)))
    },
    removeItem: async (key: string) => {
      if (mayWrite()) await kvStore.del(keyOf(key))
    },
    // Nothing in the kit lists its records.
    getKeys: () => Promise.resolve([]),
    getEntries: () => Promise.resolve([]),
  }
}
