/*
 * Starts a worker for one GPU model and has WebLLM load the model there from the pinned catalogue.
 * The worker belongs to the returned engine, whose unload terminates it, and a failed load
 * terminates it at once.
 */
import { CreateWebWorkerMLCEngine, prebuiltAppConfig } from '@mlc-ai/web-llm'

import type { LoadProgress } from '#agent/backend/agentBackend.ts'
import { startWorker } from '#lib/startWorker.ts'

import workerUrl from './agentWorker.ts?worker&url'
import { gpuEngine, pinnedCatalogue } from './gpuEngine.ts'
import { CONTEXT_TOKENS, type LocalEngine } from './loadedModel.ts'
import { PINNED_GPU_MODELS } from './modelPins.ts'

export async function openGpuEngine(id: string, progress: LoadProgress): Promise<LocalEngine> {
  const worker = startWorker(workerUrl, 'zelvar-agent')
  // The runtime would wait for ever for a worker that never started.
  const crashed = new Promise<never>((_, reject) =>
    worker.addEventListener('error', ({ message }) =>
      reject(new Error(message || 'The agent worker did not start.')),
    ),
  )
  try {
    const created = CreateWebWorkerMLCEngine(
      worker,
      id,
      {
        appConfig: {
          ...prebuiltAppConfig,
          model_list: pinnedCatalogue(prebuiltAppConfig.model_list, PINNED_GPU_MODELS),
        },
        initProgressCallback: (report) => progress(report.progress, report.text),
      },
      { context_window_size: CONTEXT_TOKENS, sliding_window_size: -1 },
    )
    // Whichever settles first decides. The race also keeps a handler on the crash promise, so a
    // worker error after a successful load doesn't surface as an unhandled rejection.
    return gpuEngine(id, await Promise.race([created, crashed]), () => worker.terminate())
  } catch (error) {
    worker.terminate()
    throw error
  }
}
