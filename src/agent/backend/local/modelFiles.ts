// Downloaded models lie outside the app's own caches, so an update of the app leaves them alone.

import { agentKeys } from '#config/storageKeys/agent.ts'
import { attempt } from '#lib/attempt.ts'

import { PINNED_CPU_MODELS } from './modelPins.ts'

export interface CachedModel {
  readonly url: string
  readonly bytes: number
  readonly valid: boolean
}

/** In the browser's cache storage, by the names that the GPU runtime gives them. */
export const GPU_RUNTIME_CACHES = ['webllm/model', 'webllm/wasm', 'webllm/config'] as const

export const cpuModelUrl = (id: string): string | undefined => PINNED_CPU_MODELS.get(id)?.url

/** The CPU runtime's files, also broken ones. */
export async function listCachedModels(): Promise<CachedModel[]> {
  if (!hasFileSystem()) return []
  const { ModelManager, ModelValidationStatus } = await import('@wllama/wllama')
  const models = await new ModelManager().getModels({ includeInvalid: true })
  return models.map((model) => ({
    url: model.url,
    bytes: Math.max(0, model.size),
    valid: model.validate() === ModelValidationStatus.VALID,
  }))
}

export async function clearCachedModels(): Promise<void> {
  if (!hasFileSystem()) return
  attempt(() => localStorage.removeItem(agentKeys.verifiedModels))
  const { ModelManager } = await import('@wllama/wllama')
  await new ModelManager().clear()
}

function hasFileSystem(): boolean {
  return typeof (navigator.storage as StorageManager | undefined)?.getDirectory === 'function'
}
