/*
 * Starts the keyring worker and wires it to the client: requests leave through the returned
 * function, messages go to `reply` and error events to `failed`.
 */
import workerUrl from '#keyring/worker/keyringWorker.ts?worker&url'
import { startWorker } from '#lib/startWorker.ts'

import type { ConnectKeyring } from './KeyringClient.ts'

export const startKeyringWorker: ConnectKeyring = ({ reply, failed }) => {
  const worker = startWorker(workerUrl, 'zelvar-keyring')
  worker.addEventListener('message', (event) => reply(event.data))
  worker.addEventListener('error', (event) => failed(event.message))
  return (request) => worker.postMessage(request)
}
