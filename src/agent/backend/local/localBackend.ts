/*
 * Presents one on-device model as an AgentBackend. ensureReady opens the engine through the shared
 * queue of loadModel, and the chat and JSON calls then look that engine up by id. The opener is a
 * parameter, which lets another engine be put in its place.
 */
import type { AgentBackend, LoadProgress } from '#agent/backend/agentBackend.ts'
import { backendT } from '#agent/backend/texts.ts'
import { attempt } from '#lib/attempt.ts'
import { UserError } from '#lib/UserError.ts'

import { type LocalEngine, loadModel, loadedEngine } from './loadedModel.ts'
import { TALMIRE, isCpuModel, localModelName } from './localModels.ts'
import { PINNED_CPU_MODELS, PINNED_GPU_MODELS } from './modelPins.ts'

/** A model on this device. Nothing is fetched, not even its runtime, before `ensureReady`. */
export function localBackend(id: string, open = openEngine): AgentBackend {
  // Looked up for each call and not kept, because loading another model replaces the engine at any
  // time.
  const engine = () => {
    const found = loadedEngine(id)
    if (!found) throw new UserError(backendT('local.notLoaded'))
    return found
  }
  return {
    id: `local:${id}`,
    label: backendT(isCpuModel(id) ? 'local.cpu' : 'local.gpu'),
    // The full manual doesn't fit the context of any of them.
    verbose: false,
    writesCalls: id === TALMIRE,
    ready: () => loadedEngine(id) !== undefined,
    ensureReady: (progress = () => undefined) => loadModel(id, () => open(id, progress)),
    async *streamChat(messages, signal) {
      try {
        yield* engine().stream(messages, signal)
      } catch (error) {
        // An aborted stream may end in an error from the runtime; that one is dropped and the
        // reply simply ends.
        if (!signal?.aborted) throw error
      }
    },
    completeJSON: async (messages, schema, signal) => {
      const text = await engine().complete(messages, schema, signal)
      return signal?.aborted ? undefined : attempt((): unknown => JSON.parse(text))
    },
  }
}

async function openEngine(id: string, progress: LoadProgress): Promise<LocalEngine> {
  const cpu = PINNED_CPU_MODELS.get(id)
  // The runtimes are imported on demand, so a device loads the code of just the kind it uses.
  if (cpu) return (await import('./cpuEngine.ts')).openCpuEngine(cpu, progress)
  if (PINNED_GPU_MODELS.has(id)) return (await import('./gpuRuntime.ts')).openGpuEngine(id, progress)
  throw new UserError(backendT('local.unpinned', { model: localModelName(id) ?? id }), {
    code: 'model-unpinned',
  })
}
