import { unloadCpuModel, unloadGpuModel } from '#agent/backend/local/loadedModel.ts'
import { LOCAL_MODELS, localModelName } from '#agent/backend/local/localModels.ts'
import {
  type CachedModel,
  clearCachedModels,
  cpuModelUrl,
  GPU_RUNTIME_CACHES,
  listCachedModels,
} from '#agent/backend/local/modelFiles.ts'

export interface ModelStoreReport {
  readonly models: readonly (CachedModel & { id: string | undefined; label: string })[]
  readonly modelBytes: number
  readonly usageBytes: number | undefined
  readonly quotaBytes: number | undefined
}

export async function readModelStore(): Promise<ModelStoreReport> {
  const [files, { usage, quota }] = await Promise.all([listCachedModels(), estimate()])
  const models = files.map((file) => {
    const id = LOCAL_MODELS.find((preset) => cpuModelUrl(preset.id) === file.url)?.id
    const fileName = file.url.split(/[?#]/)[0]?.split('/').at(-1)
    return { ...file, id, label: (id && localModelName(id)) || fileName || 'model' }
  })
  return { models, modelBytes: bytesOf(files), usageBytes: usage, quotaBytes: quota }
}

export async function unloadModels(): Promise<void> {
  await Promise.allSettled([unloadCpuModel(), unloadGpuModel()])
}

/** Gives the bytes that were freed. */
export async function clearModelStore(): Promise<number> {
  const [before, listed] = await Promise.all([estimate(), listCachedModels().then(bytesOf, () => 0)])
  await unloadModels()
  await Promise.allSettled([
    clearCachedModels(),
    ...GPU_RUNTIME_CACHES.map(async (name) => caches.delete(name)),
  ])
  const after = await estimate()
  const measured = before.usage === undefined || after.usage === undefined ? 0 : before.usage - after.usage
  return Math.max(0, measured || listed)
}

/** In decimal units, as the models' sizes are given. */
export function formatBytes(bytes: number): string {
  if (bytes >= 1e9) return `${(bytes / 1e9).toFixed(bytes >= 1e10 ? 0 : 1)} GB`
  if (bytes >= 1e6) return `${Math.round(bytes / 1e6)} MB`
  return bytes >= 1e3 ? `${Math.round(bytes / 1e3)} KB` : `${bytes} B`
}

const bytesOf = (files: readonly CachedModel[]) => files.reduce((sum, { bytes }) => sum + bytes, 0)

async function estimate(): Promise<StorageEstimate> {
  try {
    return await navigator.storage.estimate()
  } catch {
    return {}
  }
}
