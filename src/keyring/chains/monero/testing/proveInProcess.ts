import { vi } from 'vitest'

import { reportOf } from '#lib/errorReport.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import {
  buildMoneroTransaction,
  type MoneroProverRequest,
} from '#keyring/chains/monero/buildMoneroTransaction.ts'

/** Node has no web workers: the real builder runs here instead, and every request of the Monero signers takes `fetch`. */
export function proveInProcess(fetch: Fetch): void {
  class Prover extends EventTarget {
    postMessage(request: MoneroProverRequest) {
      const answer = (data: object) => this.dispatchEvent(new MessageEvent('message', { data }))
      buildMoneroTransaction(request).then(
        (result) => answer({ result }),
        (error: unknown) => answer({ failed: reportOf(error) }),
      )
    }
    terminate() {}
  }
  vi.stubGlobal('Worker', Prover)
  vi.stubGlobal('fetch', fetch)
}
