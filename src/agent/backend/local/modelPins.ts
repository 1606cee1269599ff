/*
 * Turns the configured pins into two maps, one for each runtime, and answers whether a model may
 * be loaded. The configured text is parsed once, when the module loads. An entry that fails a
 * check is left out without an error, so its model simply counts as unpinned.
 */
import { MODEL_HUB, MODEL_PINS } from '#config/deployment/models.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import {
  CPU_MODEL_PREFIX,
  DUSKEL,
  HALVORN,
  HALVORN_32,
  isModelRunnable,
  MURREN,
  TALMIRE,
  VESTRAN,
} from './localModels.ts'

export interface CpuModelPin {
  readonly url: string
  /** In lower-case hex. */
  readonly sha256: string
}

export interface GpuModelPin {
  /** Commits of the model's repository and of the runtime's library repository. */
  readonly revision: string
  readonly libCommit: string
  /** Subresource-integrity digests. The weights are fixed by the revision alone. */
  readonly integrity: { config: string; model_lib: string; tokenizer: Record<string, string> }
}

const CPU_REPOS = { [DUSKEL]: 'LiquidAI/LFM2.5-350M-GGUF', [MURREN]: 'LiquidAI/LFM2.5-1.2B-Instruct-GGUF' }

const LLAMA_TOKENIZER = ['tokenizer.json', 'tokenizer_config.json']
/**
 * Each file named here needs its own digest in the pin: with config and lib, a Qwen model takes
 * six and a Llama model four.
 */
const QWEN_TOKENIZER = [...LLAMA_TOKENIZER, 'vocab.json', 'merges.txt']
const GPU_TOKENIZERS = {
  [HALVORN]: LLAMA_TOKENIZER,
  [HALVORN_32]: LLAMA_TOKENIZER,
  [VESTRAN]: QWEN_TOKENIZER,
  [TALMIRE]: QWEN_TOKENIZER,
}

/**
 * Lower case only: the revision isn't converted, unlike the CPU digest, so a commit in capitals is
 * refused.
 */
const COMMIT = /^[0-9a-f]{40}$/
/**
 * A SHA-256 digest has 32 bytes, which make 43 base64 characters and one '='.
 */
const SRI = /^sha256-[A-Za-z0-9+/]{43}=$/

/** Only whole pins count: a branch name or a missing digest would let the bytes change under the app. */
export function parseModelPins(json: string) {
  const pins = asRecord(attempt((): unknown => JSON.parse(json)))
  const cpu = new Map<string, CpuModelPin>()
  for (const [id, repo] of Object.entries(CPU_REPOS)) {
    // CPU pins are keyed without the prefix: 'gguf:LFM2.5-350M-Q4_0' is looked up as
    // 'LFM2.5-350M-Q4_0', which also names the file in the URL. GPU pins use the full id.
    const name = id.slice(CPU_MODEL_PREFIX.length)
    const pin = asRecord(pins[name])
    const [revision, sha256] = [asText(pin['revision']), asText(pin['sha256']).toLowerCase()]
    if (COMMIT.test(revision) && /^[0-9a-f]{64}$/.test(sha256))
      cpu.set(id, { url: `${MODEL_HUB}/${repo}/resolve/${revision}/${name}.gguf`, sha256 })
  }
  const gpu = new Map<string, GpuModelPin>()
  for (const [id, files] of Object.entries(GPU_TOKENIZERS)) {
    const text = (field: string) => asText(asRecord(pins[id])[field])
    const tokenizer = Object.fromEntries(files.map((file) => [file, text(file)]))
    const integrity = { config: text('config'), model_lib: text('lib'), tokenizer }
    const digests = [integrity.config, integrity.model_lib, ...Object.values(tokenizer)]
    const [revision, libCommit] = [text('revision'), text('libCommit')]
    // One bad field rejects the whole pin, so the map holds no entry with a gap in its digests.
    if (COMMIT.test(revision) && COMMIT.test(libCommit) && digests.every((digest) => SRI.test(digest)))
      gpu.set(id, { revision, libCommit, integrity })
  }
  return { cpu, gpu }
}

export const { cpu: PINNED_CPU_MODELS, gpu: PINNED_GPU_MODELS } = parseModelPins(MODEL_PINS)

export const isModelPinned = (id: string): boolean => PINNED_CPU_MODELS.has(id) || PINNED_GPU_MODELS.has(id)

/** In this build, in this browser. */
export const isModelLoadable = (id: string): boolean => isModelPinned(id) && isModelRunnable(id)
