import { asRecord } from '#lib/asValue.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'

import type { NostrSigner, SourceEnv } from './SourceAdapter.ts'

/** Built anew for each use, so that a signer extension installed meanwhile is seen. */
export function sourceEnv(): SourceEnv {
  const { WebSocket, nostr } = globalThis as { WebSocket?: SourceEnv['WebSocket']; nostr?: unknown }
  return {
    // Like the backend, a network that the person linked is asked in privacy mode too.
    fetch: serviceFetch.backend,
    now: () => Date.now(),
    ...(WebSocket && { WebSocket }),
    ...(isSigner(nostr) && { nostrSigner: nostr }),
  }
}

function isSigner(value: unknown): value is NostrSigner {
  const { getPublicKey, signEvent } = asRecord(value)
  return typeof getPublicKey === 'function' && typeof signEvent === 'function'
}
