import { reportOf } from '#lib/errorReport.ts'
import { serveWorkerJob } from '#lib/workerJob.ts'

import { buildMoneroTransaction, type MoneroProverRequest } from './buildMoneroTransaction.ts'

export const proveMonero = (request: MoneroProverRequest) => buildMoneroTransaction(request)

serveWorkerJob(self, proveMonero)

// When its WebAssembly can't be fetched, the library says so only here, and its load never ends.
self.addEventListener('unhandledrejection', (event) => {
  event.preventDefault()
  self.postMessage({ failed: reportOf(event.reason) })
})
