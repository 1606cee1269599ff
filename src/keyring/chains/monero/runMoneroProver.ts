/// <reference types="vite/client" />

import { startWorker } from '#lib/startWorker.ts'
import { runWorkerJob } from '#lib/workerJob.ts'

import type { MoneroProverRequest, SignedMonero } from './buildMoneroTransaction.ts'
import type { proveMonero } from './moneroWorker.ts'
import url from './moneroWorker.ts?worker&url'

/** Each transaction gets a worker of its own. It ends with the job, and the spend key with it. */
export const runMoneroProver = (request: MoneroProverRequest): Promise<SignedMonero> =>
  runWorkerJob<typeof proveMonero>(() => startWorker(url), request)
