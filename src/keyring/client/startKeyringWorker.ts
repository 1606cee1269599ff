import workerUrl from '#keyring/worker/keyringWorker.ts?worker&url'

import type { ConnectKeyring } from './KeyringClient.ts'

/**
 * A worker that is loaded by its address follows the policy of its own response, and a host that sends no headers would
 * leave it free to reach any origin. Loaded from a blob, it always inherits the policy of the page.
 */
export const startKeyringWorker: ConnectKeyring = ({ reply, failed }) => {
  const worker = new Worker(scriptUrl(), { type: 'module', name: 'zelvar-keyring' })
  worker.addEventListener('message', (event) => reply(event.data))
  worker.addEventListener('error', (event) => failed(event.message))
  return (request) => worker.postMessage(request)
}

function scriptUrl(): string {
  const address = new URL(workerUrl, location.href).href
  // An extension takes no workers from blobs, and its own policy binds all of its files.
  if (location.protocol.endsWith('-extension:')) return address
  return URL.createObjectURL(new Blob([`import ${JSON.stringify(address)}`], { type: 'text/javascript' }))
}
