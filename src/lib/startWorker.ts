/**
 * Starts a module worker from the address that `import url from './worker.ts?worker&url'` gives. A worker loaded by its
 * address follows the content policy of its own response, and a host that sends no headers would leave it free to reach
 * any origin. Loaded from a blob, it always inherits the policy of whoever starts it.
 */
export function startWorker(url: string, name?: string): Worker {
  // Not `location`: inside a worker that is a blob, against which no path resolves.
  const base = import.meta.url
  const address = new URL(url, base)
  const options = { type: 'module', ...(name && { name }) } as const
  // An extension takes no workers from blobs, and its own policy binds all of its files.
  if (address.protocol.endsWith('-extension:')) return new Worker(address, options)
  const script = URL.createObjectURL(
    new Blob([`import ${JSON.stringify(address.href)}`], { type: 'text/javascript' }),
  )
  const worker = new Worker(script, options)
  const release = () => URL.revokeObjectURL(script)
  worker.addEventListener('message', release, { once: true })
  worker.addEventListener('error', release, { once: true })
  return worker
}
