/*
 * Lists the on-device models and decides which one to start with and which to try after a failure.
 * The choice rests on the device checks and on two separate questions: whether a model is offered
 * here and whether it can run here. A caller resolves the stored id first, then asks for fallbacks
 * one at a time, passing the ids already tried.
 */
import { hasWebGpu, isIosDevice, isLowMemoryDevice } from './device.ts'

export interface LocalModel {
  readonly id: string
  readonly label: string
  /** The key of what is said about it. */
  readonly trait: 'duskel' | 'halvorn' | 'murren' | 'vestran' | 'talmire' | 'halvorn32'
  /** Of the download. */
  readonly size: string
  readonly mobile: boolean
  readonly runtime: 'cpu' | 'gpu'
  /** Not listed: reached only by stepping down. */
  readonly hidden?: boolean
}

/**
 * isCpuModel goes by this prefix and not by the runtime field, so the two must agree in every
 * entry.
 */
export const CPU_MODEL_PREFIX = 'gguf:'

export const DUSKEL = `${CPU_MODEL_PREFIX}LFM2.5-350M-Q4_0`
export const MURREN = `${CPU_MODEL_PREFIX}LFM2.5-1.2B-Instruct-Q4_0`
export const HALVORN = 'Llama-3.2-1B-Instruct-q4f16_1-MLC'
export const HALVORN_32 = 'Llama-3.2-1B-Instruct-q4f32_1-MLC'
export const VESTRAN = 'Qwen3.5-2B-q4f16_1-MLC'
export const TALMIRE = 'Qwen3.5-4B-q4f16_1-MLC'

export const LOCAL_MODELS: readonly LocalModel[] = [
  {
    id: DUSKEL,
    label: 'DUSKEL',
    trait: 'duskel',
    size: '0.45 GB',
    mobile: true,
    runtime: 'cpu',
  },
  {
    id: HALVORN,
    label: 'HALVORN',
    trait: 'halvorn',
    size: '0.9 GB',
    mobile: true,
    runtime: 'gpu',
  },
  {
    id: MURREN,
    label: 'MURREN',
    trait: 'murren',
    size: '1.0 GB',
    mobile: true,
    runtime: 'cpu',
  },
  {
    id: VESTRAN,
    label: 'VESTRAN',
    trait: 'vestran',
    size: '2.2 GB',
    mobile: false,
    runtime: 'gpu',
  },
  {
    id: TALMIRE,
    label: 'TALMIRE',
    trait: 'talmire',
    size: '3.9 GB',
    mobile: false,
    runtime: 'gpu',
  },
  {
    id: HALVORN_32,
    label: 'HALVORN (32-bit)',
    trait: 'halvorn32',
    size: '1.4 GB',
    mobile: true,
    runtime: 'gpu',
    hidden: true,
  },
]

/** What to try, in order, when a model can't load. */
const STEP_DOWN = new Map([
  [TALMIRE, [VESTRAN, HALVORN, HALVORN_32, DUSKEL]],
  [VESTRAN, [HALVORN, HALVORN_32, DUSKEL]],
  [MURREN, [HALVORN, HALVORN_32, DUSKEL]],
  [HALVORN, [HALVORN_32, DUSKEL]],
  [HALVORN_32, [DUSKEL]],
  [DUSKEL, [HALVORN, HALVORN_32]],
])

export const isCpuModel = (id: string): boolean => id.startsWith(CPU_MODEL_PREFIX)

export const isModelRunnable = (id: string): boolean => isCpuModel(id) || hasWebGpu()

/** "DUSKEL"; nothing for an id that is no preset. */
export function localModelName(id: string): string | undefined {
  return LOCAL_MODELS.find((model) => model.id === id)?.label
}

export function visibleLocalModels(): readonly LocalModel[] {
  // Entries marked hidden stay in the result, since nextFallbackModel accepts only ids found here
  // and HALVORN_32 must remain reachable.
  return isIosDevice() ? LOCAL_MODELS.filter(({ id }) => id === HALVORN || id === HALVORN_32) : LOCAL_MODELS
}

export function defaultLocalModel(): string {
  if (!isLowMemoryDevice()) return MURREN
  return isIosDevice() || hasWebGpu() ? HALVORN : DUSKEL
}

/**
 * Asks only whether the model is offered, not whether it can run: without WebGPU a stored TALMIRE
 * is kept on a desktop.
 */
export function resolveLocalModel(stored: string): string {
  return isVisible(stored) ? stored : defaultLocalModel()
}

/**
 * DUSKEL and the HALVORN builds lead to each other, so without the tried list the search would go
 * round for ever. From MURREN with WebGPU it gives HALVORN, HALVORN_32, DUSKEL, then undefined.
 */
export function nextFallbackModel(failed: string, tried: readonly string[] = []): string | undefined {
  return (STEP_DOWN.get(failed) ?? [DUSKEL]).find(
    (id) => isVisible(id) && !tried.includes(id) && isModelRunnable(id),
  )
}

function isVisible(id: string): boolean {
  return visibleLocalModels().some((model) => model.id === id)
}
