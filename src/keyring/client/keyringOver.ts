import type { KeyringCalls } from '#keyring/protocol.ts'

import { type ConnectKeyring, KeyringClient } from './KeyringClient.ts'

/** Every method of the key ring as a call, and what the page itself knows of them. */
export type KeyringProxy = KeyringCalls & Pick<KeyringClient, 'guardSigning' | 'signingRecently'>

/** Calls are made by name; the worker refuses a name that it doesn't know. */
export function keyringOver(connect: ConnectKeyring): KeyringProxy {
  const client = new KeyringClient(connect)
  const own: Pick<KeyringClient, 'guardSigning' | 'signingRecently'> = {
    guardSigning: (gate) => client.guardSigning(gate),
    signingRecently: (windowMs) => client.signingRecently(windowMs),
  }
  return new Proxy(own, {
    get(_, name) {
      if (Object.hasOwn(own, name)) return own[name as keyof typeof own]
      // Awaiting the key ring itself must not ask the worker for "then".
      if (typeof name !== 'string' || name === 'then') return undefined
      return (...args: unknown[]) => client.call(name, args)
    },
  }) as KeyringProxy
}
