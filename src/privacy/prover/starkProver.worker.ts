/*
 * Answers a worker's job with `proveInPage`, away from the page's thread.
 */
import { serveWorkerJob } from '#lib/workerJob.ts'

import { proveInPage } from './proveInPage.ts'

serveWorkerJob(self, proveInPage)
